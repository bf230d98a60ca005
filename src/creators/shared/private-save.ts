import type { Backend } from "../../backend/client";
import { type Fields, isRecord, recordOf, textOf, textsOf, wordOf } from "../../kit/read";
import type { Store } from "../../kit/storage";
import { listOwnCreations } from "../../service/library";
import { answered, confirmedSave } from "./confirmed-save";
import type { Method } from "./methods";
import { type AssemblyOptions, assembleRerozoraCreation } from "./related-setup";

/** A character or scenario as its creator hands it over to be saved. */
export interface Creation extends Fields {
  title: string;
  summary: string;
  payload: Fields;
  /** The draft it was made of, so that it can be opened in the creator again. */
  creatorDraft: Fields;
  creatorMode: Method;
}

export interface PrivateSave {
  backend: Pick<Backend, "uploadImage" | "saveCreation" | "user" | "edge">;
  device: Store;
  tab: Store;
  kind: "character" | "scenario";
  creation: Creation;
  /** The account's id for it, as far as the device's own list knows. */
  stored: string;
  picture: { now(): string; noteAddress(address: string): void };
  /** Whether the draft was sent before without an answer. */
  wasSent: boolean;
  noteSent(isSent: boolean): void;
  setup?: AssemblyOptions;
}

/**
 * Saves a creation to the member's account, where only they see it. Answers it as the device's list keeps it: under the
 * account's id, with the address of its picture, and with what it brings into a story.
 */
export async function savePrivately(save: PrivateSave): Promise<Creation & { id: string }> {
  const { backend, tab, kind, creation, picture, stored } = save;
  if (!creation.title.trim()) throw new Error("A name or title is required.");
  const draftId = wordOf(creation.creatorDraft.id);
  const remembered = `rerozora.remote.creation.${kind}.${draftId}`;
  const known = () => tab.read(remembered) || stored;

  const answer = await confirmedSave({
    ...{ backend, device: save.device, kind, noteSent: save.noteSent },
    words: {
      unconfirmed: "The server did not confirm this creation.",
      elsewhere: `Your ${kind} is saved in the account you have just left.`,
    },
    picture: { now: picture.now, change: picture.noteAddress, owner: known() || "draft" },
    known: async () => known() || (save.wasSent ? await arrived(backend, kind, draftId) : null),
    async send(id) {
      const { title, summary, payload, creatorDraft, creatorMode } = creation;
      const { id: saved, image } = await backend.saveCreation({
        ...(id === null ? { remote: false } : { id, remote: true }),
        ...{ kind, name: title, description: textOf(payload.description) || summary, image: picture.now() },
        ...{ fields: { ...payload, creatorDraft }, mode: creatorMode, tags: textsOf(creation.tags) },
        ...{ content_rating: creation.content_rating, canon_mode: creation.canon_mode },
        source_name: creation.source_name,
      });
      return { id: saved, image };
    },
  });
  tab.write(remembered, answer.id);
  const saved = {
    ...creation,
    ...{ id: answer.id, image: answer.image, payload: { ...creation.payload, image_url: answer.image } },
    creatorVersion: "unified-v1",
  };
  return assembleRerozoraCreation(kind, saved, save.setup);
}

/** The id of a creation that reached the account although its answer was lost. */
async function arrived(backend: PrivateSave["backend"], kind: string, draftId: string): Promise<string | null> {
  const creations = await answered(listOwnCreations(backend), "The server did not confirm this creation.");
  const found = creations.find(
    (each) => each.kind === kind && wordOf(recordOf(recordOf(each.payload).creatorDraft).id) === draftId,
  );
  return found?.id ?? null;
}

/** The row that a private save has left on the device, of a draft that was saved: by the account's id or the draft's own. */
export const storedRow = (rows: readonly Fields[], draftId: unknown): Fields | undefined =>
  rows.find(
    ({ id, creatorVersion, creatorDraft }) =>
      creatorVersion === "unified-v1" &&
      wordOf(draftId) !== "" &&
      [id, recordOf(creatorDraft).id].some((known) => wordOf(known) === wordOf(draftId)),
  );

/** The service's ids are words; numbers are older rows and samples, which it has never seen. */
export const accountId = (row: Fields | undefined): string => textOf(row?.id);

/** The rows with this one in the place of the one with its id, else last. What it doesn't say stays. */
export const withRow = (rows: readonly unknown[], row: Fields): unknown[] => {
  const isOwn = (each: unknown) => isRecord(each) && wordOf(each.id) === wordOf(row.id);
  return rows.some(isOwn) ? rows.map((each) => (isOwn(each) ? { ...recordOf(each), ...row } : each)) : [...rows, row];
};
