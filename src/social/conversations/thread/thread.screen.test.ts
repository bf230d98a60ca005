import { expect, it, vi } from "vitest";
import { createSocialData } from "../../data";
import type { HubContext } from "../../hub/view";
import type { Message } from "../../records";
import { aConversation, aMessage } from "../double";
import { thread } from "./thread";

it("a conversation is read once it is opened, and again with each message that comes", async () => {
  const messages: Message[] = [aMessage({ id: "m1" })];
  const markRead = vi.fn(async (_id: string) => true as const);
  let hear = () => {};
  const data = createSocialData();
  data.use({
    name: "preview",
    label: "",
    impl: {
      getConversation: async () => aConversation({}),
      listMessages: async () => ({ items: [...messages], nextCursor: null }),
      subscribe: async (_id, changed) => {
        hear = changed;
        return () => {};
      },
      markRead,
    },
  });
  Object.assign(window, { RerozoraSocialData: data });
  const profile = { id: "ana", handle: "ana", displayName: "Ana Moor", avatarUrl: null, isCreator: false };
  const hub = { session: { userId: "ana", profile }, setChrome() {}, nav: {} } as unknown as HubContext;

  const leave = await thread(document.body, { id: "talk" }, hub);
  expect(markRead.mock.calls).toEqual([["talk"]]);
  messages.push(aMessage({ id: "m2", createdAt: "2026-05-01T10:01:00Z" }));
  hear();
  await vi.waitFor(() => expect(markRead).toHaveBeenCalledTimes(2));
  leave?.();
});
