/*
 * Types into a mounted composer in a real page while the test itself decides when, and whether,
 * each send succeeds. This makes the time between sending and the answer long enough to type in.
 */
import { expect, test } from "vitest";
import { userEvent } from "vitest/browser";
import { partOf } from "../../kit/part-of";
import { mountRpComposer } from "./composer";

test("sent words leave the field, and words typed in the meantime or refused by the service stay", async () => {
  const sent: string[] = [];
  let settle: { done: () => void; fail: (why: Error) => void } | undefined;
  const composer = mountRpComposer({
    root: document.body,
    placeholder: "Message…",
    draft: "One",
    onSend(text) {
      sent.push(text);
      return new Promise<void>((done, fail) => {
        settle = { done, fail };
      });
    },
  });
  const field = partOf<HTMLTextAreaElement>(document.body, "textarea");
  composer.focus();
  // The second Enter sends nothing, as the first send is still pending. Once it is done, "One" is
  // cut from "One two" and the leading space goes too.
  await userEvent.keyboard("{Enter}{Enter} two");
  expect([sent, field.value]).toEqual([["One"], "One two"]);
  settle?.done();
  await expect.poll(() => field.value).toBe("two");

  await userEvent.keyboard("{Enter}");
  settle?.fail(new Error("Not now."));
  await expect.poll(() => document.getElementById("messaging-notice")?.textContent).toBe("Not now.");
  expect([sent, field.value]).toEqual([["One", "two"], "two"]);
  composer.dispose();
});
