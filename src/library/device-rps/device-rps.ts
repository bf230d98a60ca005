import { accountStore } from "../../backend/account-store";
import { isPictureData } from "../../kit/address";
import { isRecord, looseTextOf, numberOf, recordOf, recordsOf, textOf } from "../../kit/read";
import { readJson, type Store } from "../../kit/storage";

/** A story that is stored only on this device. */
export interface LocalRp {
  /** Stored as a text or a number; pages compare it as text. */
  id: string;
  title: string;
  character: string;
  synopsis: string;
  status: string;
  updated: string;
  imported: boolean;
  pinned: boolean;
  /** One of the first six sample portraits. */
  portrait: number;
  worldBible: string;
  /** The sample characters in the story's gallery; null if it has no list of its own. */
  characterIds: readonly number[] | null;
  background: Background | null;
}

export interface Background {
  kind: string;
  image: string;
}

/** A saved conversation of such a story. */
export interface SavedChat {
  id: string;
  rpId: string;
  title: string;
  updated: string;
  messages: readonly TranscriptMessage[];
  demo: boolean;
}

export interface TranscriptMessage {
  role: "user" | "assistant";
  content: string;
  /** Empty if the transcript names no speaker. */
  speaker: string;
}

export const LOCAL_RPS_KEY = "rerozora-rps";
export const SAVED_CHATS_KEY = "rerozora-saved-chats";

/** The rows as they are stored, so that a change keeps fields that aren't named here. */
export const storedRows = (value: unknown): unknown[] => (Array.isArray(value) ? value : []);

export const localRps = (device: Store = accountStore): LocalRp[] =>
  readJson(device, LOCAL_RPS_KEY, (value) => recordsOf(storedRows(value)).map(readLocalRp));

export const savedChatsOf = (rpId: string, device: Store = accountStore): SavedChat[] =>
  readJson(device, SAVED_CHATS_KEY, (value) =>
    recordsOf(storedRows(value))
      .filter((row) => looseTextOf(row.rpId) === rpId)
      .map(readSavedChat),
  );

/** The conversation that was changed last. If several have the same time, the first of them. */
export const newestChat = (chats: readonly SavedChat[]): SavedChat | undefined =>
  chats.reduce<SavedChat | undefined>(
    (newest, chat) => (newest && newest.updated >= chat.updated ? newest : chat),
    undefined,
  );

/** Whether a stored row has this id. Ids are compared as text, since they also come from addresses. */
export const hasId =
  (id: string) =>
  (row: unknown): boolean =>
    looseTextOf(recordOf(row).id) === id;

function readLocalRp(row: Record<string, unknown>): LocalRp {
  const portrait = numberOf(row.portrait);
  return {
    id: looseTextOf(row.id),
    title: looseTextOf(row.title),
    character: looseTextOf(row.character),
    synopsis: textOf(row.synopsis),
    status: textOf(row.status),
    updated: textOf(row.updated),
    imported: row.imported === true,
    pinned: row.pinned === true,
    portrait: [0, 1, 2, 3, 4, 5].includes(portrait) ? portrait : 0,
    worldBible: textOf(row.worldBible),
    characterIds: Array.isArray(row.characterIds) ? row.characterIds.filter((id) => typeof id === "number") : null,
    background: isRecord(row.settings) ? readBackground(row.settings) : null,
  };
}

function readBackground({ background, backgroundImage }: Record<string, unknown>): Background {
  return { kind: textOf(background), image: isPictureData(backgroundImage) ? textOf(backgroundImage) : "" };
}

const readSavedChat = (row: Record<string, unknown>): SavedChat => ({
  id: looseTextOf(row.id),
  rpId: looseTextOf(row.rpId),
  title: looseTextOf(row.title),
  updated: textOf(row.updated),
  messages: recordsOf(storedRows(row.messages)).map(({ role, content, speaker }) => ({
    role: role === "user" ? "user" : "assistant",
    content: textOf(content),
    speaker: textOf(speaker),
  })),
  demo: row.demo === true,
});
