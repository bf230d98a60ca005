/*
 * Checks how rows from the service become messages: whose side they are on, and in which order
 * they are shown.
 */
import { expect, test } from "vitest";
import { sortMessages } from "./conversations";
import { messageIn } from "./service";

test.each([
  ["user", "persona"],
  ["persona", "persona"],
  ["character", "character"],
])("a phone message from a %s is shown on the side of the %s", (sender_kind, side) => {
  expect(messageIn({ id: "1", content: "Hi", sender_kind }, "t")).toMatchObject({ body: "Hi", sender_kind: side });
});

// The dates contradict the numbers on purpose: "First" has number 1 but a later date than "Second"
// and "Third". The two rows without a number must follow all numbered ones, even "On its way" with
// its date in 2020.
test("the phone's messages are in the order of the numbers that the service gave them", () => {
  const rows = [
    { id: "tmp-1", content: "On its way", created_at: "2020" },
    { id: "a", content: "Third", server_sequence: 3, created_at: "2027-01-01T12:00:04Z" },
    { id: "d", content: "Not numbered yet", created_at: "2027-01-01T12:00:04.5Z" },
    { id: "b", content: "First", server_sequence: 1, created_at: "2027-01-01T12:00:05Z" },
    { id: "c", content: "Second", server_sequence: 2, created_at: "2027-01-01T12:00:03Z" },
  ];
  const shown = sortMessages(rows.flatMap((row) => messageIn(row, "t") ?? []));
  expect(shown.map(({ body }) => body)).toEqual(["First", "Second", "Third", "Not numbered yet", "On its way"]);
});
