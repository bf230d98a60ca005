import { historyOf, madeUpTime, timeField, writtenAt } from "../../backend/cloud-sync/versions";
import { type Fields, isRecord, recordOf, textOf, textsOf } from "../../kit/read";
import type { Store } from "../../kit/storage";
import type { DeskRules } from "./draft-desk";
import type { localPictures } from "./local-pictures";
import type { SavedDrafts } from "./saved-drafts";

/**
 * Finds drafts from older versions of the app, and returns the work that stores them as this version does; null if
 * there are none. The work returns false if the device has no room.
 *
 * Older versions stored the picture of a saved draft in the draft, under the draft's id, or only as the current draft's
 * picture if both had the same id. The current draft noted what it is based on in `began`, `copied` and `sent`.
 */
export function upgradeOf(
  device: Store,
  place: string,
  rules: Pick<DeskRules, "now" | "write" | "rows">,
  saved: SavedDrafts,
  pictures: ReturnType<typeof localPictures>,
): (() => boolean) | null {
  const { began, copied, sent, ...current } = rules.now();
  const currentPicture = device.read(place) ?? "";
  const isOlder = current.over === undefined;
  const ancestors = isOlder ? [began, copied, sent].flatMap(versionsIn) : [];

  function pictureOf({ id, localPicture, localPortrait, ...notes }: Fields): string {
    if (localPicture) return "";
    const own = device.read(`${place}.${id}`) || textOf(localPortrait);
    const shared = isOlder && id === current.id ? currentPicture : "";
    return own || shared || textOf(recordOf(notes.sent ?? notes.began).picture);
  }
  const drafts = saved.all();
  // Where another device has saved or deleted the draft, its picture may still be here.
  const withoutDraft = rules
    .rows()
    .map(({ id, creatorDraft }) => ({ draft: recordOf(creatorDraft), ids: new Set([id, recordOf(creatorDraft).id]) }))
    .flatMap(({ draft, ids }) => [...ids].map((id): Fields => ({ ...draft, id })))
    .filter(({ id, localPicture }) => id && !localPicture && device.read(`${place}.${id}`))
    .filter(({ id }) => !drafts.some((draft) => draft.id === id));
  const copies = [...drafts, ...withoutDraft].flatMap((draft) => {
    const picture = pictureOf(draft);
    // Other devices may have the same draft without its picture, so this is a new version.
    const { began: _, copied: _copied, sent: _sent, ...words } = draft;
    const version = { ...words, ...newTime(draft, picture), over: historyOf(draft) };
    return picture ? [{ draft, picture, version: pictures.withPicture(version, picture) }] : [];
  });

  function saveCopies(): boolean {
    // There may be no room to store a picture twice, even for a moment.
    for (const { draft } of copies) for (const end of ["", ".began"]) device.remove(`${place}.${draft.id}${end}`);
    const versions = new Map(copies.map(({ draft, version }) => [draft.id, version]));
    return (
      saved.change(() => [...drafts, ...withoutDraft].map((draft) => versions.get(draft.id) ?? draft)) &&
      copies.every(({ picture }) => pictures.store(picture))
    );
  }

  function writeCurrent(): boolean {
    const at = writtenAt(current);
    const isBasis = (draft: Fields) =>
      draft.id === current.id && (copied ? ancestors.includes(writtenAt(draft)) : writtenAt(draft) <= at);
    const based = copies.filter(({ draft }) => isBasis(draft)).map(({ version }) => writtenAt(version));
    const { picture, otherwise } = recordOf(began);
    const isInAccount = picture === currentPicture && Object.keys(recordOf(otherwise)).length === 0;
    const isSaved = isInAccount || versionsIn(copied).includes(at);
    const time = isSaved ? {} : newTime(current, currentPicture);
    const draft = { ...current, ...time, over: [...ancestors, ...based, at] };
    return rules.write(pictures.withPicture(draft, currentPicture));
  }

  const isCurrentOlder = ancestors.length > 0 || (isOlder && copies.some(({ draft }) => draft.id === current.id));
  if (copies.length === 0 && !isCurrentOlder) return null;
  return () => saveCopies() && (!isCurrentOlder || writeCurrent());
}

const newTime = (draft: Fields, picture: string): Fields => timeField(draft, madeUpTime(picture, writtenAt(draft)));

const versionsIn = (note: unknown): string[] =>
  (isRecord(note) ? [...textsOf(note.over), textOf(note.at)] : [textOf(note)]).filter(Boolean);
