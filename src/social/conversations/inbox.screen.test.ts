/*
 * Checks the inbox against a fake service whose list answers are held back until the test releases
 * them. That makes it possible to send a message while the first read is still open.
 */
import { expect, it } from "vitest";
import { createSocialData } from "../data";
import type { HubContext } from "../hub/view";
import type { Conversation, Page } from "../records";
import { inbox } from "./inbox";
import { aConversation, aMessage } from "./sample-conversation";
import { openOutbox } from "./thread/outboxes";

it("a message that is sent while the list is loading soon appears in it", async () => {
  let lastMessage = aMessage({ body: "One" });
  const answers: (() => void)[] = [];
  const data = createSocialData();
  data.use({
    name: "preview",
    label: "",
    impl: {
      listConversations() {
        // The list is captured when it is requested, not when it is answered, so the first answer
        // still contains "One".
        const items = [aConversation({ lastMessage })];
        return new Promise<Page<Conversation>>((done) => answers.push(() => done({ items, nextCursor: null })));
      },
      async sendMessage(_id, body, clientId) {
        lastMessage = aMessage({ senderId: "ana", body, clientId });
        return lastMessage;
      },
    },
  });
  Object.assign(window, { RerozoraSocialData: data });
  const place = document.createElement("div");
  const leaving = inbox(place, {}, { session: { userId: "ana" }, updateBadges() {} } as HubContext);
  // One read asks for two folders at once, the inbox and the requests.
  await expect.poll(() => answers).toHaveLength(2);
  (await openOutbox("ana", "talk")).send("Two");
  await expect.poll(() => lastMessage.body).toBe("Two");
  // Taking the callbacks out while answering lets every poll release the requests that have come
  // in since the last one.
  const answered = () => {
    for (const answer of answers.splice(0)) answer();
    return place.textContent;
  };
  await expect.poll(answered).toContain("You: Two");
  // Leaving stops the timer and the listeners that the view set up.
  (await leaving)?.();
});
