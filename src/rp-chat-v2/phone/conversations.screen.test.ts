import { expect, test } from "vitest";
import type { Backend } from "../../backend/client";
import { publish } from "../../kit/publish";
import type { Fields } from "../../kit/read";
import { phoneConversations } from "./conversations";

test("a phone message that has arrived isn't called unconfirmed, even if its answer was lost", async () => {
  const stored: Fields[] = [];
  const said: string[] = [];
  const phone = phoneConversations({ draw() {}, showStatus: (text) => void said.push(text) });
  const edge = async (_name: string, action: string, { client_event_id, content }: Fields) => {
    if (action === "messages") return { ok: true, messages: stored };
    stored.push({ id: `m${stored.length}`, sender_kind: "user", client_event_id, content });
    // The first message is still being sent here. This read replaces its temporary copy with the
    // stored one, so the failure that follows finds nothing to mark.
    if (stored.length === 1) await phone.read("rp", "t");
    throw new TypeError("Failed to fetch");
  };
  publish("RerozoraBackend", { ready: Promise.resolve(), user: () => ({}), edge } as unknown as Backend);
  for (const words of ["Where are you?", "Hello?"]) {
    phone.write("t", words);
    phone.send("rp", "t");
    await phone.settled();
  }
  expect(said).toEqual(["", "Message unconfirmed. Retry keeps the original request ID."]);
  await phone.read("rp", "t");
  expect(said.at(-1)).toBe("");
  expect(phone.messages("t").map(({ body }) => body)).toEqual(["Where are you?", "Hello?"]);
});
