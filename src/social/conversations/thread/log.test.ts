/*
 * Checks how newest, older and sent messages are merged when answers come out of order. Pages are
 * written as strings with one letter for each message, and the numbers say in which order they
 * were asked for. The functions return a new log and leave the old one alone, so a test can try
 * several continuations from the same log.
 */
import { expect, it } from "vitest";
import type { Message, Page } from "../../records";
import { aMessage } from "../double";
import { EMPTY, type Log, messagesIn, withNewest, withOlder, withSent } from "./log";

/**
 * `page("ab")` holds the messages a and b. Without a cursor, nothing older is left to load.
 */
const page = (ids: string, nextCursor: string | null = null): Page<Message> => ({
  items: [...ids].map((id) => aMessage({ id })),
  nextCursor,
});
const idsIn = (log: Log): string =>
  messagesIn(log)
    .map(({ id }) => id)
    .join("");

it("keeps a message that was just sent until a page that must know of it has come", () => {
  let log = withNewest(EMPTY, 1, page("ab"));
  // Page 2 has been asked for when the answer to the message comes.
  log = withSent(log, aMessage({ id: "c" }), 2);
  expect(idsIn(log)).toBe("abc");
  log = withNewest(log, 2, page("ab"));
  expect(idsIn(log)).toBe("abc");
  expect(idsIn(withNewest(log, 3, page("abc")))).toBe("abc");
  expect(idsIn(withNewest(log, 3, page("abcd")))).toBe("abcd");
  // Page 3 was asked for after c was confirmed, so its word counts even where c is missing.
  expect(idsIn(withNewest(log, 3, page("ab")))).toBe("ab");
});

it("shows pages in the order in which they were asked for, and each that comes in turn", () => {
  const third = withNewest(EMPTY, 3, page("abc"));
  expect(idsIn(withNewest(third, 2, page("ab")))).toBe("abc");
  expect(idsIn(withNewest(third, 5, page("abcd")))).toBe("abcd");
});

it("lays an older page before the list it was asked for alone", () => {
  const log = withNewest(EMPTY, 1, page("cd", "before c"));
  const whole = withOlder(log, "before c", 3, page("ab"));
  expect([idsIn(whole), whole.cursor]).toEqual(["abcd", null]);
  // Page 2 was on its way when the older one was asked for.
  expect(idsIn(withNewest(whole, 2, page("cd", "before c")))).toBe("abcd");
  // The cursor is null by now, so the same older page isn't laid before the list twice.
  expect(idsIn(withOlder(whole, "before c", 4, page("ab")))).toBe("abcd");
  expect(idsIn(withOlder(withNewest(log, 2, page("de", "before d")), "before c", 3, page("ab")))).toBe("de");
});
