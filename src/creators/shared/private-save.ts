import type { Backend } from "../../backend/client";
import { type Fields, isRecord, recordOf, textOf, textsOf, wordOf } from "../../kit/read";
import type { Store } from "../../kit/storage";
import { listOwnCreations } from "../../service/library";
import { type AccountCreation, readCreation } from "./account-creation";
import { answered, confirmedSave } from "./confirmed-save";
import type { Creation } from "./creation";
import { isDraftOf } from "./is-draft-of";
import type { CreationKind } from "./methods";

export interface PrivateSave {
  backend: Pick<Backend, "uploadImage" | "saveCreation" | "user" | "edge">;
  device: Store;
  kind: CreationKind;
  creation: Creation;
  /** The account's id for it; empty for something new. */
  id: string;
  picture: { now(): string; noteAddress(address: string): void };
  /** It is on its way (true), or has certainly not been taken (false). */
  noteSent(isSent: boolean): void;
}

/**
 * Saves a creation to the member's account, where only they see it. Returns it as the device's list keeps it: under the
 * account's id, and with the address of its picture.
 */
export async function savePrivately(save: PrivateSave): Promise<Creation & { id: string }> {
  const { backend, kind, creation, picture, noteSent } = save;
  const answer = await confirmedSave({
    backend,
    device: save.device,
    kind,
    noteSent,
    words: {
      unconfirmed: UNCONFIRMED,
      elsewhere: `Your ${kind} is saved in the account you have just left.`,
    },
    picture: { now: picture.now, change: picture.noteAddress, owner: save.id || "draft" },
    known: async () => save.id || null,
    async send(id) {
      if (id !== null) noteSent(true);
      const { title, summary, payload, creatorDraft, creatorMode, over } = creation;
      const { id: saved, image } = await backend.saveCreation({
        ...(id === null ? { remote: false } : { id, remote: true }),
        kind,
        name: title,
        description: textOf(payload.description) || summary,
        image: picture.now(),
        fields: { ...payload, ...("image_url" in payload && { image_url: picture.now() }), creatorDraft, over },
        mode: creatorMode,
        tags: textsOf(creation.tags),
        content_rating: creation.content_rating,
        canon_mode: creation.canon_mode,
        source_name: creation.source_name,
      });
      return { id: saved, image };
    },
  });
  return {
    ...creation,
    id: answer.id,
    image: answer.image,
    payload: { ...creation.payload, image_url: answer.image },
    creatorVersion: "unified-v1",
  };
}

const UNCONFIRMED = "The server did not confirm this creation.";

/**
 * A creation as the account has it now, which may be newer than what this device knows, or have arrived there although
 * its answer was lost. Another device may have saved the same draft first, so this is asked for each. `id` is the
 * account's, as far as it is known here. Null when the account has none.
 */
export async function inAccount(
  { backend, kind }: Pick<PrivateSave, "backend" | "kind">,
  draft: Fields,
  id: string,
): Promise<AccountCreation | null> {
  const creations = await answered(listOwnCreations(backend), UNCONFIRMED);
  const own = creations.filter((each) => each.kind === kind);
  const found =
    own.find((each) => [id, wordOf(draft.id)].includes(each.id)) ??
    own.find((each) => isDraftOf(draft, recordOf(recordOf(each.payload).creatorDraft).id, each.title));
  return found ? readCreation(kind, found) : null;
}

/**
 * The row that a private save has left on the device, of a draft that was saved: by the account's id or
 * the draft's own.
 */
export function storedRow(rows: readonly Fields[], draft: Fields): Fields | undefined {
  const saved = rows.filter(({ creatorVersion }) => creatorVersion === "unified-v1");
  return (
    saved.find(({ id }) => wordOf(id) === wordOf(draft.id)) ??
    saved.find(({ creatorDraft, title }) => isDraftOf(draft, recordOf(creatorDraft).id, title))
  );
}

/** The service's ids are words; numbers are older rows and samples, which it has never seen. */
export const accountId = (row: Fields | undefined): string => textOf(row?.id);

/**
 * The rows with this one in the place of the one with its id, else last. What it doesn't say stays, but for what older
 * versions kept with each row: all that it brings into a story, a second time.
 */
export const withRow = (rows: readonly unknown[], row: Fields): unknown[] => {
  const isOwn = (each: unknown) => isRecord(each) && wordOf(each.id) === wordOf(row.id);
  const slim = rows.map((each) => (isRecord(each) ? withoutSetup(each) : each));
  return slim.some(isOwn) ? slim.map((each) => (isOwn(each) ? { ...recordOf(each), ...row } : each)) : [...slim, row];
};

const withoutSetup = ({ relatedSetup: _, ...row }: Fields): Fields => row;
