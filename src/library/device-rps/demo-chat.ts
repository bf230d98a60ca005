import { changeJson, readJson, type Store } from "../../kit/storage";
import { type LocalRp, SAVED_CHATS_KEY, savedChatsOf, storedRows } from "./device-rps";

const SEEDED_KEY = "rerozora-chat-seeded";

/**
 * Gives a story without conversations a sample conversation. Each story gets it only once, even if it is deleted later.
 */
export function seedDemoChat(device: Store, { id, updated }: LocalRp): void {
  const seeded = readJson(device, SEEDED_KEY, storedRows);
  if (savedChatsOf(id, device).length > 0 || seeded.some((each) => String(each) === id)) return;
  const chat = { id: `sample-${id}`, rpId: id, title: "Original conversation", updated, messages: [], demo: true };
  if (!changeJson(device, SAVED_CHATS_KEY, storedRows, (chats) => [...chats, chat])) return;
  changeJson(device, SEEDED_KEY, storedRows, (ids) => [...ids, id]);
}
