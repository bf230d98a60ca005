import { type Fields, looseTextOf, recordsOf, textOf } from "../../kit/read";
import { type Store, writeJson } from "../../kit/storage";
import { importedChats } from "../model/imported-chats";
import { emptyTurn } from "./canon";
import { PREVIEW_STORE, type PreviewStore } from "./preview-store";
import { seedMeta, seedRp } from "./sample-story";
import type { StoredStory, StoredTurn } from "./stored-story";
import { newStoryData, type OfflineData } from "./story-records";

/** Puts the imported conversation that the address names into an empty preview. */
export function seedFromImport(store: Store, rpId: string | null, chatId: string | null): void {
  if (!rpId || !chatId || store.read(PREVIEW_STORE) !== null) return;
  const chat = importedChats(rpId).find(({ id }) => looseTextOf(id) === chatId);
  if (!chat) return;
  const story = importedStory(chat);
  const seed: PreviewStore = { rps: [story], meta: { [story.id]: importedData(chat) }, activeId: story.id };
  writeJson(store, PREVIEW_STORE, seed);
}

/** Turns a conversation into a story. Each message of the member begins a turn, and the reply to it is committed. */
function importedStory(chat: Fields): StoredStory {
  const id = `imported-${looseTextOf(chat.id)}`;
  const turns: StoredTurn[] = [];
  recordsOf(chat.messages).forEach(({ role, content }, at) => {
    const place = `${id}:${at}`;
    const text = textOf(content);
    const last = turns.at(-1);
    if (role !== "assistant") {
      turns.push(emptyTurn(place, role === "user" ? { id: `${place}:user`, content: text } : null));
      return;
    }
    const reply = { id: `${place}:reply`, content: text, promptRevision: 0, events: [] };
    const isFirstReply = last?.prompt && last.variants.length === 0;
    const turn = isFirstReply ? last : emptyTurn(place, null);
    if (isFirstReply) turns.pop();
    turns.push({ ...turn, variants: [reply], displayedVariantId: reply.id, committedVariantId: reply.id });
  });
  return { ...seedRp(id), turns };
}

/** The story state of an imported conversation: the sample's settings and look, without its people. */
function importedData(chat: Fields): OfflineData {
  const { settings, art, backgroundArt, background, date, scenes, suggestions } = seedMeta();
  const title = textOf(chat.title);
  return {
    ...newStoryData(),
    settings,
    art,
    backgroundArt,
    background,
    date,
    scenes,
    suggestions,
    title,
    sceneTitle: "Imported story",
    persona: { id: "import-persona", name: "You" },
    imports: [{ id: chat.id, title, source: "local_import", messageCount: recordsOf(chat.messages).length }],
  };
}
