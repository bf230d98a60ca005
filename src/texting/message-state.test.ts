/*
 * Checks how message lists are merged and ordered, when a message is shown, and who counts as
 * typing. The messages share one creation time unless a test changes it, so the order then depends
 * on seq and the id.
 */
import { expect, test } from "vitest";
import {
  deliveredByBackend,
  participantTyping,
  readState,
  reconcileAcknowledgements,
  reconcileMessages,
  type ShownMessage,
  typingLabel,
} from "./message-state";

const message = (id: string, more: Partial<ShownMessage> = {}): ShownMessage => ({
  id,
  thread_id: "t",
  scenario_id: "s",
  sender_kind: "persona",
  body: id,
  seq: 0,
  created_at: "2027-01-01T12:00:00.000Z",
  story_at: null,
  ...more,
});
const ids = (list: readonly ShownMessage[]) => list.map(({ id }) => id);

test("answers in any order make one list, without duplicates", () => {
  // The times are equal, so seq puts "b" (0) before "a" (1), although their ids would sort the
  // other way. The second copy of "b" adds its read time to the first.
  const merged = reconcileMessages([message("b"), message("a", { seq: 1 })], [message("b", { read_at: "now" })]);
  expect([ids(merged), merged[0]?.read_at]).toEqual([["b", "a"], "now"]);
  const waiting = [message("tmp-1", { local_request_id: "1" }), message("tmp-2", { local_request_id: "2" })];
  const arrived = message("m", { client_event_id: "1" });
  expect(ids(reconcileAcknowledgements(waiting, [arrived]))).toEqual(["m", "tmp-2"]);
  // A character's message with the same key confirms nothing, so both waiting copies stay beside
  // it.
  expect(ids(reconcileAcknowledgements(waiting, [{ ...arrived, sender_kind: "character" }]))).toHaveLength(3);
});

test("unsent messages come last, in the order of writing, whatever the device's clock says", () => {
  // Sorting by time would put these first, and sorting by id would swap them. Between two
  // temporary messages the comparison gives 0, and the stable sort keeps their order.
  const slow = ["tmp-b", "tmp-a"].map((id) => message(id, { created_at: "2020-01-01T12:00:00.000Z" }));
  expect(ids(reconcileMessages(slow, [message("m")]))).toEqual(["m", "tmp-b", "tmp-a"]);
});

test("a reply is shown when it is due, and a message says whether it was delivered and read", () => {
  const now = Date.parse("2027-01-01T12:00:00.000Z");
  const reply = message("r", { sender_kind: "character", delivered_at: "2027-01-01T12:01:00.000Z" });
  // The reply is due after 60,000 ms, and the exact moment already counts as due.
  expect([now, now + 60_000].map((time) => deliveredByBackend(reply, time))).toEqual([false, true]);
  expect(deliveredByBackend({ ...reply, delivered_at: null }, now + 1e9)).toBe(false);
  expect(deliveredByBackend(message("own", { delivered_at: reply.delivered_at }), now)).toBe(true);
  // The reply has a delivery time, but its state is null because a character sent it.
  const states = [message("tmp-1", { local_status: "failed" }), message("tmp-1"), message("1"), reply].map(readState);
  expect(states).toEqual(["failed", "sending", "sent", null]);
});

test("characters who have stopped typing aren't shown as typing", () => {
  const people = ["Ada", "Bo", "Cy"].map((name) => ({ id: name, name }));
  const event = (
    participant_id: string,
    event_type: "typing_start" | "typing_stop",
    at: number,
    expires_at?: string,
  ) => ({
    participant_id,
    event_type,
    created_at: `${at}`,
    ...(expires_at && { expires_at }),
  });
  const later = "2027-01-01T12:00:05.000Z";
  // Ada's stop is listed first but is later, so the events must be sorted before they are applied.
  // Bo's start has no end and is ignored. That leaves Cy.
  const events = [
    event("Ada", "typing_stop", 2),
    event("Ada", "typing_start", 1, later),
    event("Bo", "typing_start", 1),
    event("Cy", "typing_start", 1, later),
  ];
  // This is one millisecond before the end; at the end itself, Cy would no longer count.
  expect(participantTyping(events, people, Date.parse(later) - 1)).toEqual(["Cy"]);
  expect([["Ada"], ["Ada", "Bo"], ["Ada", "Bo", "Cy"]].map(typingLabel)).toEqual([
    "Ada is typing…",
    "Ada and Bo are typing…",
    "Ada, Bo, and Cy are typing…",
  ]);
});
