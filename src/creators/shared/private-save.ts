import type { Backend } from "../../backend/client";
import { type Fields, isRecord, looseTextOf, recordOf, textOf, textsOf } from "../../kit/read";
import type { Store } from "../../kit/storage";
import { listOwnCreations } from "../../service/library";
import { type AccountCreation, readCreation } from "./account-creation";
import { confirmedSave, explainLostAnswer } from "./confirmed-save";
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
}

/**
 * Saves a creation to the member's account, where only they see it. Returns it as the device's list stores it: with the
 * account's id and the address of its picture.
 */
export async function savePrivately(save: PrivateSave): Promise<Creation & { id: string }> {
  const { backend, kind, creation, picture } = save;
  const answer = await confirmedSave({
    backend,
    device: save.device,
    kind,
    noteSent: () => {},
    messages: {
      unconfirmed: UNCONFIRMED,
      elsewhere: `Your ${kind} was saved to the account you just left.`,
    },
    picture: { now: picture.now, change: picture.noteAddress, owner: save.id || "draft" },
    known: async () => save.id || null,
    async send(id) {
      const { title, summary, payload, creatorDraft, creatorMode } = creation;
      const { id: saved, image } = await backend.saveCreation({
        ...(id === null ? { remote: false } : { id, remote: true }),
        kind,
        name: title,
        description: textOf(payload.description) || summary,
        image: picture.now(),
        fields: { ...payload, ...("image_url" in payload && { image_url: picture.now() }), creatorDraft },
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
 * Finds the account's present version of a creation. Each save asks for it: another device may have saved the same
 * draft, or an earlier save may have arrived although its answer was lost. `id` is the account's id, if this device
 * knows it. Null when the account has none.
 */
export async function findInAccount(
  { backend, kind }: Pick<PrivateSave, "backend" | "kind">,
  draft: Fields,
  id: string,
): Promise<AccountCreation | null> {
  const creations = await explainLostAnswer(listOwnCreations(backend), UNCONFIRMED);
  const own = creations.filter((each) => each.kind === kind);
  const found =
    own.find((each) => [id, looseTextOf(draft.id)].includes(each.id)) ??
    own.find((each) => isDraftOf(draft, recordOf(recordOf(each.payload).creatorDraft), each.title));
  return found ? readCreation(kind, found) : null;
}

/** The device's row of a draft that was saved, found by the account's id or by the draft's own. */
export function storedRow(rows: readonly Fields[], draft: Fields): Fields | undefined {
  const saved = rows.filter(({ creatorVersion }) => creatorVersion === "unified-v1");
  return (
    saved.find(({ id }) => looseTextOf(id) === looseTextOf(draft.id)) ??
    saved.find(({ creatorDraft, title }) => isDraftOf(draft, recordOf(creatorDraft), title))
  );
}

/** The row's id in the account. Older rows and samples have numbers, which the service doesn't know. */
export const accountId = (row: Fields | undefined): string => textOf(row?.id);

/**
 * Puts the row in place of the one with the same id, or at the end. Fields that only the older one has stay. Every row
 * loses its `relatedSetup`, a copy of its content that older versions stored with it.
 */
export const withRow = (rows: readonly unknown[], row: Fields): unknown[] => {
  const isOwn = (each: unknown) => isRecord(each) && looseTextOf(each.id) === looseTextOf(row.id);
  const slim = rows.map((each) => (isRecord(each) ? withoutSetup(each) : each));
  return slim.some(isOwn) ? slim.map((each) => (isOwn(each) ? { ...recordOf(each), ...row } : each)) : [...slim, row];
};

const withoutSetup = ({ relatedSetup: _, ...row }: Fields): Fields => row;
