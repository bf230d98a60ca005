/*
 * Adds an imported story to two lists in the device's storage, one for conversations and one for
 * stories, as a single step. The conversation points to its story through `rpId`. Both lists are
 * read and checked before the first write, and any failure after that restores the texts saved at
 * the start and is thrown again for the caller to show.
 */
import { newId } from "../../kit/ids";
import type { Store } from "../../kit/storage";
import { LOCAL_RPS_KEY, SAVED_CHATS_KEY, type TranscriptMessage } from "../device-rps/device-rps";

export interface ImportedStory {
  title: string;
  messages: readonly TranscriptMessage[];
  importMode: "just" | "normal";
  fileName: string;
}

/** Stores the story and its conversation on the device and returns the story's id. If that fails, nothing is stored. */
export function importStory(device: Store, story: ImportedStory): string {
  const { messages, importMode, fileName } = story;
  // These are the raw texts, with null for a key that didn't exist, so even a list that can't be
  // parsed is left exactly as it was.
  const before = [SAVED_CHATS_KEY, LOCAL_RPS_KEY].map((key) => [key, device.read(key)] as const);
  try {
    const chats = listUnder(device, SAVED_CHATS_KEY);
    const rps = listUnder(device, LOCAL_RPS_KEY);
    const id = `import-${newId()}`;
    const updated = new Date().toISOString();
    const title = story.title.trim();
    // Nothing has been written yet, so restoring changes nothing here.
    if (!title) throw new Error("Add an RP title.");
    const rp = {
      id,
      title,
      character: "Imported story",
      synopsis: "Imported conversation",
      status: "active",
      updated,
      imported: true,
    };
    const chat = {
      id: `chat-${newId()}`,
      rpId: id,
      title,
      updated,
      messages,
      importMode,
      imported: true,
      sourceFilename: fileName,
      sourceType: fileName.toLowerCase().endsWith(".json") ? "JSON transcript" : "Text transcript",
    };
    write(device, SAVED_CHATS_KEY, [...chats, chat]);
    write(device, LOCAL_RPS_KEY, [...rps, rp]);
    return id;
  } catch (failure) {
    // The new values are removed first: otherwise a full device has no room for the old ones.
    for (const [key, text] of before) if (device.read(key) !== text) device.remove(key);
    for (const [key, text] of before) if (text !== null) device.write(key, text);
    throw failure;
  }
}

/**
 * A missing or empty entry counts as an empty list. Broken JSON or another kind of value throws,
 * so it is never overwritten with a new list.
 */
function listUnder(device: Store, key: string): unknown[] {
  const text = device.read(key);
  const list: unknown = text ? JSON.parse(text) : [];
  if (!Array.isArray(list)) throw new Error("Saved RP library could not be read.");
  return list;
}

/**
 * Turns a refused write into an exception, without which `importStory` wouldn't restore the old
 * values.
 */
function write(device: Store, key: string, value: unknown): void {
  if (!device.write(key, JSON.stringify(value))) throw new Error("This device doesn’t have enough space.");
}
