/*
 * Plays a service that first loses the answers to reply requests and later delivers them, and
 * records the calls it gets. Two quick messages must both be sent before a single reply is
 * requested. A lost reply is requested once more, and only then does the screen hear of a failure.
 */
import { expect, it } from "vitest";
import type { Fields } from "../../kit/read";
import { createThreadMessages, temporaryId } from "./thread-messages";

const text = (body: string) => ({
  id: temporaryId(body),
  local_request_id: body,
  thread_id: "t",
  scenario_id: "s",
  sender_kind: "persona" as const,
  body,
  created_at: "2027-01-01T12:00:00Z",
  story_at: null,
  seq: 0,
});

it("quick messages arrive in order and get one reply, which is requested once more if it was lost", async () => {
  const calls: unknown[] = [];
  let isLost = true;
  const edge = async (_name: string, _action: string, { text: body, reply }: Fields) => {
    calls.push([body, reply]);
    if (reply && isLost) throw new TypeError("Failed to fetch");
    return { sent: { ...text(String(body)), id: `stored ${body}`, client_event_id: body }, reply: null };
  };
  window.RerozoraBackend = { ready: Promise.resolve(), user: () => null, edge } as never;
  const failures: unknown[] = [];
  const messages = createThreadMessages("t");
  await messages.open({ canRetry: true, changed() {}, fail: (failure) => failures.push(failure) }, []);
  await Promise.all(["One", "Two"].map((body) => messages.send(text(body))));
  const first = [
    ["One", false],
    ["Two", false],
    ["Two", true],
  ];
  expect([calls, failures]).toEqual([first, []]);
  // The first look repeats the lost request for "Two", and this second loss is reported. The other
  // two looks must request nothing.
  for (const _look of [1, 2, 3]) {
    messages.addStored([]);
    // addStored doesn't wait for the request it starts, so this pause lets it settle.
    await new Promise((done) => setTimeout(done));
  }
  expect([calls, failures.length]).toEqual([[...first, ["Two", true]], 1]);
  isLost = false;
  await messages.send(text("Three"));
  expect(calls.slice(-2)).toEqual([
    ["Three", false],
    ["Three", true],
  ]);
  expect(messages.items().map(({ id }) => id)).toEqual(["stored One", "stored Three", "stored Two"]);
  delete window.RerozoraBackend;
});
