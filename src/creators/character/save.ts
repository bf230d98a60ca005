import { mergeRecords } from "../../kit/merge";
import { type Fields, isRecord, recordOf, textOf } from "../../kit/read";
import type { Store } from "../../kit/storage";
import type { DraftDesk } from "../drafts/draft-desk";
import { type Saved, saveToAccount } from "../drafts/save-to-account";
import type { Creation } from "../shared/creation";
import type { CurrentDraft } from "../shared/current-draft";
import type { Method } from "../shared/methods";
import type { PrivateSave } from "../shared/private-save";
import { freshId } from "./draft";
import { characterItem, simpleItem, withDescription } from "./item";
import { keepCharacter, storedCharacter } from "./stored";

export interface CharacterSave {
  backend: PrivateSave["backend"];
  device: Store;
  tab: Store;
  draft: CurrentDraft<Fields>;
  desk: DraftDesk;
  method: Method;
}

/** Saves the character that is being written to the account and into the library. */
export async function saveCharacter({ backend, device, tab, draft, desk, method }: CharacterSave): Promise<Saved> {
  let character = draft.now();
  const saved = await saveToAccount({
    backend,
    device,
    tab,
    kind: "character",
    draft,
    desk,
    freshId,
    listed: storedCharacter(device, character),
    creation(stored) {
      character = draft.now();
      return method === "simple" ? simpleCreation(character, stored) : advancedCreation(character, stored);
    },
  });
  const isShown = desk.keepReplacedRow(saved.creation) && keepCharacter(device, saved.creation, character);
  desk.catchUp();
  if (isShown) return saved;
  throw new Error("Your character is saved to your account, but this device doesn’t have enough space to show it.");
}

/** Keeps the parts of the account's version that this creator doesn't edit. */
function advancedCreation(character: Fields, stored: Fields = {}): Creation {
  const { tags, content_rating, canon_mode, source_name } = stored;
  const item = characterItem({ tags, content_rating, canon_mode, source_name, ...character });
  return {
    ...item,
    payload: mergeRecords(recordOf(stored.payload), item.payload),
    creatorDraft: withoutNotes(character),
    creatorMode: "advanced",
  };
}

/**
 * The simple page edits the name and the description. It also saves a sheet that was written in the steps. A draft
 * without a sheet leaves the saved one as it is.
 */
function simpleCreation(character: Fields, stored: Fields = {}): Creation {
  if (isRecord(character.fields)) {
    return {
      ...advancedCreation(character, stored),
      content_rating: character.content_rating || stored.content_rating,
    };
  }
  const item = simpleItem(character);
  const { id, title, description, updated } = character;
  const { tags, content_rating, canon_mode, source_name, payload } = stored;
  return {
    tags,
    content_rating,
    canon_mode,
    source_name,
    ...item,
    payload: withDescription(recordOf(payload), textOf(item.payload.description)),
    creatorDraft: { ...recordOf(stored.creatorDraft), id, title, description, updated },
    creatorMode: "simple",
  };
}

const withoutNotes = ({ over: _, image: _image, ...character }: Fields): Fields => character;
