import { historyOf, separateCopy, timeAfter, timeField, writtenAt } from "../../backend/cloud-sync/versions";
import { OLDER_NOTES } from "../../backend/cloud-sync/words";
import { isPictureData } from "../../kit/address";
import { type Fields, isRecord, looseTextOf, recordOf, textOf } from "../../kit/read";
import { allOrNothing, readJson, type Store } from "../../kit/storage";
import { storedRow } from "../shared/private-save";
import type { DeskPlaces, DeskRules } from "./draft-desk";
import { localPictures } from "./local-pictures";
import { savedDrafts } from "./saved-drafts";

/**
 * Updates the drafts of older versions of the app. Those stored in `began`, `copied` and `sent` how a draft differs from
 * its ancestors, and the picture of a saved draft under the draft's id. Such drafts may also come from a device that
 * still has an older version. Without room on the device, they stay as they are until the next time.
 */
export function updateOlderDrafts(device: Store, places: DeskPlaces, rules: DeskRules): void {
  const saved = savedDrafts(device, places.saved, rules.hasSameWords);
  const pictures = localPictures(device, places.picture);
  const [now, rows, picture] = [rules.now(), rules.rows(), device.read(places.picture) ?? ""];

  const keyOf = ({ id }: Fields) => `${places.picture}.${looseTextOf(id)}`;
  /** Here older versions noted which picture the draft had before. */
  const noteKeyOf = (draft: Fields) => `${keyOf(draft)}.began`;
  /** Returns the picture that a saved draft was given on this device, or null. Empty means that it was removed. */
  function ownPicture(draft: Fields): string | null {
    const own = device.read(keyOf(draft));
    const { picture: before } = readJson(device, noteKeyOf(draft), recordOf);
    // Without a note, an empty text only means that the draft has no picture of its own.
    return own === before || (!own && before === undefined) ? null : own;
  }
  /** Stores that picture under its own name. There may be no room to store it twice, even for a moment. */
  function movePicture(draft: Fields): boolean {
    const own = ownPicture(draft);
    return own === null || (device.remove(keyOf(draft)) && device.remove(noteKeyOf(draft)) && pictures.store(own));
  }

  /** Returns two drafts if another device has given the same draft a different picture. */
  function updatedCopy(draft: Fields): Fields[] {
    const own = ownPicture(draft);
    const { began, sent } = draft;
    const time = savedAt(draft, own ?? recordOf(began).picture) || writtenAt(draft);
    const version = hasNotes(draft) ? asVersion(draft, time, rows) : draft;
    const hasPicture = ["image", "localPicture", "localPortrait"].some((name) => draft[name] !== undefined);
    const uploaded = recordOf(sent ?? began).picture ?? storedRow(rows, draft)?.image;
    const next = uploaded && !hasPicture ? { ...version, image: uploaded } : version;
    // The current draft and its copy share a picture, unless the copy has one of its own.
    const isCurrent = draft.id === now.id;
    if (own === null) return [isCurrent && !hasPicture ? pictures.withPicture(next, picture) : next];
    // Other devices may have the same version without the picture.
    const newer = { over: historyOf(next), ...timeField(next, timeAfter(writtenAt(next))) };
    const pictured = pictures.withPicture({ ...next, localPicture: undefined, ...(!isCurrent && newer) }, own);
    return pictures.isMissing(next) ? [next, separateCopy(pictured)] : [pictured];
  }

  const drafts = saved.all();
  // Another device may have saved a draft to the account while this one still had a picture for it.
  const savedElsewhere = rows
    .flatMap((row) => [row.id, recordOf(row.creatorDraft).id].map((id) => ({ ...rules.draftOf(row), id })))
    .filter((draft) => ownPicture(draft) !== null && !drafts.some(({ id }) => id === draft.id));
  const before = [...drafts, ...savedElsewhere];
  const after = before.flatMap(updatedCopy);
  if (!hasNotes(now) && after.every((draft, at) => draft === before[at])) return;

  const own = [...places.current, ...places.saved.map(({ key }) => key)];
  allOrNothing(
    device,
    (key) => own.includes(key) || key.startsWith(places.picture),
    () =>
      before.every(movePicture) &&
      saved.change(() => after) &&
      (!hasNotes(now) || rules.write(updatedDraft(now, picture, rows))),
  );
}

/** Updates a draft that is or was the current one, with its picture. */
export function updatedDraft(older: Fields, picture: string, rows: readonly Fields[]): Fields {
  if (!hasNotes(older)) return older;
  // A picture that wasn't uploaded counts as a change, since the saved draft may not have it.
  const isCopy = recordOf(older.copied).at === writtenAt(older) && !isPictureData(picture);
  const time = savedAt(older, picture) || (isCopy ? writtenAt(older) : timeAfter(writtenAt(older)));
  return asVersion(older, time, rows);
}

/** Returns the draft as the version with this time, and under the account's id if it was saved there. */
function asVersion(older: Fields, time: string, rows: readonly Fields[]): Fields {
  const { began: _, copied: _copied, sent: _sent, ...draft } = older;
  const id = storedRow(rows, draft)?.id ?? draft.id;
  return { ...draft, id, ...timeField(draft, time), over: historyOf(older) };
}

/** Returns the time of the version with which a draft began, if nothing was changed since. Otherwise empty. */
function savedAt({ began }: Fields, picture: unknown): string {
  const { at, otherwise, picture: before } = recordOf(began);
  return before === picture && isRecord(otherwise) && Object.keys(otherwise).length === 0 ? textOf(at) : "";
}

const hasNotes = (draft: Fields): boolean => OLDER_NOTES.some((name) => draft[name] !== undefined);
