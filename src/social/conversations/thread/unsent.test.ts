import { expect, it } from "vitest";
import { aMessage } from "../double";
import { foundAmong, NOTHING, newestOf, readElsewhere, readUnsent, type UnsentMessage, withoutMessage } from "./unsent";

const failed = (clientId: string, given: Partial<UnsentMessage> = {}): UnsentMessage => ({
  clientId,
  body: "ok",
  createdAt: "",
  status: "failed",
  after: "m1",
  ...given,
});
const mine = (id: string, body = "ok") => aMessage({ id, body, senderId: "ana" });

const found = (messages: UnsentMessage[], arrived: string[], ...page: ReturnType<typeof aMessage>[]) =>
  foundAmong({ draft: "", messages, arrived }, page, "ana").map(({ clientId, id }) => `${clientId} is ${id}`);

it("finds a message whose answer was lost, and takes no other for it", () => {
  const [before, after] = [mine("m1"), mine("m2")];
  expect(found([failed("c1")], [], before, after)).toEqual(["c1 is m2"]);
  expect(found([failed("c1")], [], before)).toEqual([]);
  expect(found([failed("c1")], [], before, aMessage({ id: "m2", body: "ok" }), mine("m3", "no"))).toEqual([]);
  expect(found([failed("c1")], ["m2"], before, after)).toEqual([]);
  expect(found([failed("c1"), failed("c2")], [], before, after)).toEqual(["c1 is m2"]);
  // Never on its way, still on its way, the first of all, and sent long before the page begins.
  expect(found([failed("c1", { after: undefined })], [], after)).toEqual([]);
  expect(found([failed("c1", { status: "sending" })], [], before, after)).toEqual(["c1 is m2"]);
  // Said again, since it had failed: the answer tells whose copy it is.
  expect(found([failed("c1"), failed("c2", { status: "sending" })], [], before, after)).toEqual([]);
  expect(found([failed("c1", { after: null }), failed("c2", { after: "old" })], [], before, after)).toEqual([
    "c1 is m1",
    "c2 is m2",
  ]);
});

it("doesn't take the last message for the same words said again, though a page from before it comes late", () => {
  const [before, sent] = [mine("m1", "Hello"), { ...mine("m2"), createdAt: "2026-05-01T10:00:05Z" }];
  const again = failed("c1", { after: newestOf([before], sent) });
  expect(found([again], [], before, sent)).toEqual([]);
  const answer = aMessage({ id: "m3", createdAt: "2026-05-01T10:00:09Z" });
  expect([newestOf([before, sent, answer], sent), newestOf([before], null), newestOf([], null)]).toEqual([
    "m3",
    "m1",
    null,
  ]);
});

it("comes back from the device as not delivered, whatever it was doing", () => {
  const kept = { draft: "And", messages: [failed("c1", { status: "sending" }), failed("c2", { after: undefined })] };
  const back = readUnsent(JSON.parse(JSON.stringify(kept)));
  expect(back.messages.map(({ status, after }) => [status, after])).toEqual([
    ["failed", "m1"],
    ["failed", undefined],
  ]);
  expect(back.draft).toBe("And");
  expect(readUnsent("nonsense")).toEqual(NOTHING);
});

it("isn't called undelivered while another tab still waits for its answer", () => {
  const createdAt = "2026-05-01T10:00:00Z";
  const kept = { messages: [failed("c1", { status: "sending", createdAt }), failed("c2", { createdAt })] };
  const after = (ms: number) =>
    readElsewhere(kept, 15_000, Date.parse(createdAt) + ms).messages.map(({ status }) => status);
  expect(after(2000)).toEqual(["sending", "failed"]);
  expect(after(20_000)).toEqual(["failed", "failed"]);
});

it("forgets what has arrived once nothing waits any more", () => {
  const two = { draft: "", messages: [failed("c1"), failed("c2")], arrived: [] };
  const one = withoutMessage(two, "c1", "m2");
  expect(one.arrived).toEqual(["m2"]);
  expect(withoutMessage(one, "c2", "m3")).toEqual(NOTHING);
});
