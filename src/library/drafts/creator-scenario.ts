import { type Fields, isRecord, recordOf, textOf } from "../../kit/read";
import { changeJson, readJson, type Store, writeJson } from "../../kit/storage";
import { storedRows } from "../device-rps/device-rps";
import type { Way } from "./open-scenario";

const PICTURE_KEY = "rerozora.creator.picture.scenario";

type Form = "simple" | "advanced";

const savedForm = ({ creatorMode }: Fields): Form => (creatorMode === "advanced" ? "advanced" : "simple");

/**
 * Opens a scenario that a creator has saved, in the form in which it was saved last or in the one that is wanted, and
 * answers the way there. Null when the device had no room for it.
 */
export function openInCreator(device: Store, row: Fields, mode = savedForm(row), now = new Date()): Way | null {
  const key = `rerozora.scenario.${mode}.current.v1`;
  const isOpen =
    fileDraft(device, key, `rerozora.scenario.${mode}.drafts.v1`) &&
    writeJson(device, key, draftOf(row, savedForm(row), now)) &&
    device.write(PICTURE_KEY, textOf(row.image));
  return isOpen ? { page: `creators/scenario/${mode === "simple" ? "simple" : "identity"}` } : null;
}

/** Both forms read it: each has names of its own for the description, the cast and the opening. */
export function draftOf(row: Fields, mode: Form, now: Date): Fields {
  const source = isRecord(row.creatorDraft) ? row.creatorDraft : row;
  const carry = recordOf(source.carry);
  const scene = isRecord(source.sceneSetup) ? source.sceneSetup : null;
  const first = (...texts: unknown[]) => texts.map((text) => textOf(text)).find(Boolean) ?? "";
  const isSimple = mode === "simple";
  const description = isSimple
    ? first(source.description, source.summary, row.description, row.summary)
    : first(source.summary, source.description, row.summary, row.description);
  const opening = isSimple
    ? first(source.opening, carry.opening, row.opening)
    : first(scene?.opening, carry.opening, source.opening, row.opening);
  const casts = isSimple ? [source.cast, carry.cast, row.selected] : [carry.cast, source.cast, row.selected];
  const cast = casts.find(Array.isArray) ?? [];
  return {
    ...source,
    id: row.id,
    title: first(source.title, row.title, row.name),
    description,
    summary: description,
    opening,
    cast,
    carry: { ...carry, cast, opening },
    ...(scene && { sceneSetup: { ...scene, opening } }),
    updatedAt: now.toISOString(),
  };
}

/** What is being written there goes among the creator's saved drafts, unless it has no words or lies there word for word. */
function fileDraft(device: Store, key: string, savedKey: string): boolean {
  const draft = readJson(device, key, recordOf);
  const words = ["title", "description", "summary", "opening", "premise"].map((field) => textOf(draft[field]));
  if (!words.join("").trim()) return true;
  const id = draft.id ?? `local-${Date.now()}`;
  const isOther = (saved: unknown) => recordOf(saved).id !== id;
  return changeJson(device, savedKey, storedRows, (saved) => [{ ...draft, id }, ...saved.filter(isOther)]) !== null;
}
