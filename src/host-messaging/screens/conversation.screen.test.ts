/*
 * Runs the conversation screen in a real document with the app's own adapter and a fake service.
 * `openConversation` supplies a direct conversation that both members have joined, and a test
 * replaces the calls it wants to watch. The tests cover two matters of timing: messages that
 * arrive during a read, and a send whose answer gets lost.
 */
import { expect, test } from "vitest";
import { partOf } from "../../kit/part-of";
import type { MessageRow, RerozoraMessagingApi } from "../../social/transport/messaging-api";
import { rerozoraRpUiAdapter } from "../adapter";
import { mountSocialMessages } from "./mount";

const [ANA, BEN] = ["ana", "ben"];
const TIME = "2026-05-01T10:00:00Z";

/** Ana's conversation with Ben. */
async function openConversation(given: Partial<RerozoraMessagingApi>) {
  const api = {
    me: async () => ANA,
    inbox: async () => [],
    watchInbox: () => () => {},
    thread: async () => ({ id: "talk", kind: "direct" }),
    // Both have joined and not declined. Otherwise the screen would show an invitation or a
    // waiting notice instead of messages.
    members: async () => [ANA, BEN].map((user_id) => ({ user_id, joined_at: TIME, declined_at: null })),
    profiles: async () => new Map(),
    watchMessages: () => () => {},
    messages: async () => [],
    markRead: async () => {},
    ...given,
  };
  const screens = await mountSocialMessages({
    root: document.body,
    api: api as unknown as RerozoraMessagingApi,
    rpUi: rerozoraRpUiAdapter,
    onProfile() {},
    onError(failure) {
      // Lets an unexpected failure surface instead of being swallowed by the fake host.
      throw failure;
    },
  });
  // Nothing is awaited here, so the tests have to poll until the screen is there.
  screens.openThread("talk");
  return screens;
}

test("a message that arrives during a refresh is shown before anything is marked as read", async () => {
  const bodies = ["One"];
  const events: string[] = [];
  // Does nothing until the screen starts watching, which happens after its first read.
  let notify = () => {};
  const row = (body: string): MessageRow => ({
    id: body,
    thread_id: "talk",
    sender_user_id: BEN,
    body,
    created_at: TIME,
    deleted_at: null,
  });
  const screens = await openConversation({
    watchMessages(_id: string, changed: () => void) {
      notify = changed;
      return () => {};
    },
    async messages() {
      const rows = bodies.map(row);
      events.push(`shown ${bodies.length}`);
      // "Three" arrives when `rows` has already been taken, so the second read can't contain it.
      if (bodies.length === 2) {
        bodies.push("Three");
        notify();
      }
      // Delivers the rows in a later task, as a network would, so the notification comes while the
      // read is still running.
      await new Promise((next) => setTimeout(next));
      return rows;
    },
    markRead: async () => void events.push("marked"),
  });
  await expect.poll(() => events).toEqual(["shown 1", "marked"]);
  bodies.push("Two");
  notify();
  await expect.poll(() => document.querySelector(".talk-log")?.textContent).toContain("Three");
  // No "marked" stands between the second and third read: the second result was already outdated,
  // so marking waited for the third.
  await expect.poll(() => events).toEqual(["shown 1", "marked", "shown 2", "shown 3", "marked"]);
  screens.destroy();
});

test("a retry after a lost answer uses the same client id, and typing the text again a new one", async () => {
  const clientIds: unknown[] = [];
  const screens = await openConversation({
    async send(_id, _body, clientId) {
      clientIds.push(clientId);
      // The first two sends fail as if the connection broke, and the later ones succeed.
      if (clientIds.length < 3) throw new TypeError("Failed to fetch");
      return {} as MessageRow;
    },
  });
  await expect.poll(() => document.querySelector("textarea")).not.toBeNull();
  const field = document.querySelector("textarea") as HTMLTextAreaElement;
  const type = (text: string) => {
    field.value = text;
    field.dispatchEvent(new Event("input"));
  };
  const send = partOf<HTMLButtonElement>(document.body, '[type="submit"]');
  type("Hello");
  for (const tries of [1, 2]) {
    send.click();
    await expect.poll(() => clientIds.length).toBe(tries);
    // The button has to be usable again, or the next click would do nothing.
    await expect.poll(() => send.disabled).toBe(false);
  }
  // The message has arrived after all, and the member types the same text again.
  for (const text of ["", "Hello"]) type(text);
  send.click();
  await expect.poll(() => field.value).toBe("");
  type("Hello");
  send.click();
  await expect.poll(() => clientIds.length).toBe(4);
  // Replaces each id by the place where it first occurred. The retry repeats id 0. The third send
  // has a new id because the text was changed in between, the fourth because the third had
  // succeeded.
  expect(clientIds.map((id) => clientIds.indexOf(id))).toEqual([0, 0, 2, 3]);
  screens.destroy();
});
