import { type Fields, isRecord, recordOf, textOf } from "../../kit/read";
import type { Store } from "../../kit/storage";
import { type DraftDesk, settleCopy } from "../shared/draft-desk";
import type { KeptDraft } from "../shared/kept-draft";
import type { Method } from "../shared/methods";
import { accountId, type Creation, type PrivateSave, savePrivately } from "../shared/private-save";
import { freshId } from "./draft";
import { characterItem, describedAs, simpleItem } from "./item";
import { keepCharacter, storedCharacter } from "./stored";

export interface CharacterSave {
  backend: PrivateSave["backend"];
  device: Store;
  tab: Store;
  draft: KeptDraft<Fields>;
  desk: DraftDesk;
  method: Method;
}

/** Saves the character that is being written to the account and into the library; answers the account's id. */
export async function saveCharacter({ backend, device, tab, draft, desk, method }: CharacterSave): Promise<string> {
  // By its id a character is found again whose answer gets lost, also when the device had no room for the draft.
  const { id, title } = draft.now();
  if (title) draft.change(new Map([["id", id || freshId()]]));
  const character = draft.now();
  const stored = storedCharacter(device, character.id);
  const noteSent = (isSent: boolean) => void draft.change(new Map([["sent", isSent]]));
  const saved = await savePrivately({
    ...{ backend, device, tab, kind: "character", noteSent },
    creation: method === "simple" ? simpleCreation(character, stored) : wholeCreation(character),
    stored: accountId(stored),
    picture: { now: desk.picture, noteAddress: desk.noteAddress },
    wasSent: character.sent === true,
  });
  noteSent(false);
  const isShown = keepCharacter(device, saved);
  settleCopy(desk, character, isShown);
  if (isShown) return saved.id;
  throw new Error("Your character is saved to your account, but this device has no room left to show it.");
}

const wholeCreation = (character: Fields): Creation => ({
  ...characterItem(character),
  creatorDraft: withoutNotes(character),
  creatorMode: "advanced",
});

/**
 * The simple page knows a name and a description. What was written in the steps is saved with them; without any, the
 * sheet stays as it was saved.
 */
function simpleCreation(character: Fields, stored: Fields = {}): Creation {
  if (isRecord(character.fields)) {
    return { ...wholeCreation(character), content_rating: character.content_rating || stored.content_rating };
  }
  const item = simpleItem(character);
  const { id, title, description, updated } = character;
  const { tags, content_rating, canon_mode, source_name, payload } = stored;
  return {
    ...{ tags, content_rating, canon_mode, source_name },
    ...item,
    payload: describedAs(recordOf(payload), textOf(item.payload.description)),
    creatorDraft: { ...recordOf(stored.creatorDraft), id, title, description, updated },
    creatorMode: "simple",
  };
}

const withoutNotes = ({ sent: _, ...character }: Fields): Fields => character;
