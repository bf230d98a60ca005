/*
 * Tests the merging rules of the message log with pages whose messages are single letters. Each
 * call passes the number of its request, so answers can be played back in another order than they
 * were requested in.
 */
import { expect, it } from "vitest";
import type { Message, Page } from "../../records";
import { aMessage } from "../sample-conversation";
import { EMPTY, type MessageLog, messagesIn, withNewest, withOlder, withSent } from "./message-log";

const page = (ids: string, nextCursor: string | null = null): Page<Message> => ({
  items: [...ids].map((id) => aMessage({ id })),
  nextCursor,
});
/**
 * Joins the ids, so order, gaps and duplicates all show in one short string.
 */
const idsIn = (log: MessageLog): string =>
  messagesIn(log)
    .map(({ id }) => id)
    .join("");

it("keeps a message that was just sent until a page arrives that was requested after it", () => {
  let log = withNewest(EMPTY, 1, page("ab"));
  // Page 2 was requested before the message was confirmed, so it may lack the message.
  log = withSent(log, aMessage({ id: "c" }), 2);
  expect(idsIn(log)).toBe("abc");
  // Request 2 isn't later than the 2 noted with c, so c stays in `sent` and is shown after a and
  // b.
  log = withNewest(log, 2, page("ab"));
  expect(idsIn(log)).toBe("abc");
  expect(idsIn(withNewest(log, 3, page("abc")))).toBe("abc");
  // From request 3 on, c is taken from the page alone. It therefore stands before d and isn't
  // shown twice.
  expect(idsIn(withNewest(log, 3, page("abcd")))).toBe("abcd");
  expect(idsIn(withNewest(log, 3, page("ab")))).toBe("ab");
});

it("never replaces a page by one that was requested earlier", () => {
  const third = withNewest(EMPTY, 3, page("abc"));
  expect(idsIn(withNewest(third, 2, page("ab")))).toBe("abc");
  // The numbers needn't follow one another: 5 replaces 3, as only the order counts.
  expect(idsIn(withNewest(third, 5, page("abcd")))).toBe("abcd");
});

it("adds an older page only to the list that it was requested for", () => {
  const log = withNewest(EMPTY, 1, page("cd", "before c"));
  const whole = withOlder(log, "before c", 3, page("ab"));
  expect([idsIn(whole), whole.cursor]).toEqual(["abcd", null]);
  // Page 2 was still on its way when the older page was requested.
  expect(idsIn(withNewest(whole, 2, page("cd", "before c")))).toBe("abcd");
  expect(idsIn(withOlder(whole, "before c", 4, page("ab")))).toBe("abcd");
  // The list now begins at d and its cursor is "before d". Laying a and b before it would hide
  // that c is missing, so the page is dropped.
  expect(idsIn(withOlder(withNewest(log, 2, page("de", "before d")), "before c", 3, page("ab")))).toBe("de");
});
