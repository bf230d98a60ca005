import {
  ancestorsOf,
  compareVersions,
  historyOf,
  isBasedOn,
  isSeparateCopy,
  isUnchanged,
  nextVersion,
  separateCopy,
  timeAfter,
  writtenAt,
} from "../../backend/cloud-sync/versions";
import { type Fields, recordOf } from "../../kit/read";
import { allOrNothing, type Store } from "../../kit/storage";
import { isDraftOf } from "../shared/is-draft-of";
import { storedRow } from "../shared/private-save";
import { localPictures } from "./local-pictures";
import type { News } from "./news";
import { updatedDraft, updateOlderDrafts } from "./older-drafts";
import { type DraftList, savedDrafts, withTime } from "./saved-drafts";

/**
 * The drafts of the character creator, or of the scenario creator: the current draft, which the creator's pages show,
 * and the saved drafts, which are in My Drafts.
 * `cloud-sync/versions.ts` explains what happens when several devices change the same draft, `local-pictures.ts` where
 * the pictures are, and `older-drafts.ts` how older versions of the app have stored drafts.
 *
 * Functions that return a boolean return false if the device had no room. Nothing has changed then.
 */
export interface DraftDesk {
  /** The current draft's picture: its data, its address, or empty. */
  picture(): string;
  changePicture(picture: string): boolean;
  /** Saves a copy of the current draft to My Drafts. */
  saveCopy(): boolean;
  /** Does the same, but only if the draft has changed since it was last saved or opened. */
  saveIfChanged(): boolean;
  /** Adds a draft to My Drafts that isn't the current one. */
  addDraft(draft: Fields, picture: string): boolean;
  /** Opens another draft, or a new one for null. The current draft is saved first. */
  open(draft: Fields | null, picture?: string): boolean;
  /** Opens a saved creation from the device's list, with the changes that aren't in the account yet. */
  edit(row: Fields): boolean;
  /** Finds the draft with those changes. */
  unsavedDraftOf(row: Fields): Fields | undefined;
  /** Whether two drafts belong to the same saved creation. A draft may have its first id, or the account's. */
  isSameCreation(draft: Fields, other: Fields): boolean;
  /** The saved drafts, each with its picture. */
  savedDrafts(): { draft: Fields; picture: string }[];
  deleteDraft(id: unknown): boolean;
  /**
   * Replaces the current draft if another device has saved a newer version. A draft with changes of its own stays, and
   * the member is told.
   */
  catchUp(): News;

  /** Begins a save to the account. Returns the time of the version that is sent, or an empty text without room. */
  beginSave(): string;
  /** Keeps the account's version in My Drafts if the current draft would replace it without being based on it. */
  keepReplaced(saved: Fields): News;
  /** Does the same for the device's list. Call it before a creation from the account replaces its row there. */
  keepReplacedRow(creation: Fields): boolean;
  /**
   * Sets the address of the current draft's uploaded picture. Call the returned function once the draft is saved: until
   * then the picture's data stays here, since other drafts may use it.
   */
  noteAddress(address: string): () => void;
}

export interface DeskPlaces {
  /** The keys of the current draft. */
  current: readonly string[];
  picture: string;
  saved: readonly DraftList[];
}

export interface DeskRules {
  now(): Fields;
  /** Stores the current draft. Null removes it. */
  write(draft: Fields | null): boolean;
  isEmpty(draft: Fields, picture: string): boolean;
  hasSameWords(one: Fields, other: Fields): boolean;
  /** The device's list of saved creations, and the draft of one of its rows. */
  rows(): Fields[];
  draftOf(row: Fields): Fields;
  freshId(): string;
}

export function draftDesk(device: Store, places: DeskPlaces, rules: DeskRules): DraftDesk {
  const saved = savedDrafts(device, places.saved, rules.hasSameWords);
  const { isEqual } = saved;
  const pictures = localPictures(device, places.picture);

  const own = [...places.current, ...places.saved.map(({ key }) => key)];
  const safely = (work: () => boolean) =>
    allOrNothing(device, (key) => own.includes(key) || key.startsWith(places.picture), work);

  /** Older versions of the app stored some drafts without an id or a time. */
  const withIdAndTime = (draft: Fields): Fields => withTime({ ...draft, id: draft.id || rules.freshId() });
  const picture = () => pictures.currentOf(rules.now());
  const current = () => pictures.withPicture(withIdAndTime(rules.now()), picture());
  const versionIn = (row: Fields) => withIdAndTime({ ...rules.draftOf(row), over: ancestorsOf(row), image: row.image });
  const isBlank = () => rules.isEmpty(rules.now(), picture());

  /** Lists the saved drafts, and also the creations in the account for which this device has a picture to upload. */
  function allSaved(): Fields[] {
    const drafts = saved.all();
    const pictured = rules.rows().filter(({ creatorDraft }) => pictures.isStored(recordOf(creatorDraft)));
    const others = pictured.map(versionIn).filter((version) => !drafts.some((draft) => isBasedOn(draft, version)));
    return [...drafts, ...others.map((each) => (drafts.some(({ id }) => id === each.id) ? separateCopy(each) : each))];
  }

  function unsavedDraftOf(row: Fields): Fields | undefined {
    const begun = [row, recordOf(row.creatorDraft)];
    const now = rules.now();
    // If an unchanged draft isn't in My Drafts any more, the member has deleted its changes.
    return [...(isUnchanged(now) ? [] : [now]), ...allSaved()].find(
      (draft) =>
        begun.some((each) => isDraftOf(draft, each, row.title ?? row.name)) && !isBasedOn(versionIn(row), draft),
    );
  }

  function put(draft: Fields): boolean {
    pictures.restore(draft);
    return saved.put(draft);
  }

  /** Saves another version of the current draft, or of a saved creation, as a draft of its own. */
  function putSeparately(version: Fields): boolean {
    const { id } = rules.now();
    // The new copy replaces one with the same content, which another device may be deleting.
    const isReplaced = (draft: Fields) => isSeparateCopy(draft) && draft.id !== id && isEqual(draft, version);
    const others = (drafts: Fields[]) => drafts.filter((draft) => !isReplaced(draft));
    return saved.change((drafts) => saved.withDraft(others(drafts), separateCopy(version), id));
  }

  function saveCopy(): boolean {
    const draft = current();
    return safely(() => put(draft) && rules.write({ ...draft, over: historyOf(draft) }));
  }

  function removePicture(draft: Fields): boolean {
    const isUsed = saved.all().some(({ localPicture }) => localPicture === draft.localPicture);
    return isUsed || pictures.remove(draft);
  }

  function open(next: Fields | null, picture = next ? pictures.pictureOf(next) : ""): boolean {
    const isOpen = safely(() => {
      const draft = current();
      // When a member goes back to an older copy of the draft, both are kept.
      const copy = next?.id === draft.id ? separateCopy(draft) : draft;
      if (!isUnchanged(draft) && !isBlank() && !put(copy)) return false;
      const version = next && pictures.withPicture(withIdAndTime(next), picture);
      return rules.write(version && { ...version, over: historyOf(version) }) && pictures.change(picture);
    });
    if (isOpen) tidy();
    return isOpen;
  }

  /** Removes the saved drafts on which a version in the account is based. */
  function tidy(): void {
    const rows = rules.rows();
    // A copy of exactly the account's version stays: the member has pressed Save Draft after saving it.
    const isOlder = (draft: Fields, row: Fields) => isBasedOn(row, draft) && writtenAt(row) !== writtenAt(draft);
    const isInAccount = (draft: Fields) => {
      const row = storedRow(rows, draft);
      if (row) return isOlder(draft, row);
      // A separate copy may have been saved under the id of the original. One with a picture to upload is still needed.
      if (!isSeparateCopy(draft) || draft.localPicture) return false;
      return rows.some((each) => isOlder(draft, each) && isEqual(versionIn(each), draft));
    };
    saved.change((drafts) => drafts.filter((draft) => !isInAccount(draft)));
    pictures.tidy([...saved.all(), ...rows.map(({ creatorDraft }) => recordOf(creatorDraft))]);
  }

  /** Replaces the current draft by this version, if that is newer. */
  function updateTo(version: Fields | undefined): News {
    if (!version) return "";
    const draft = current();
    const result = compareVersions(draft, version, isEqual);
    if (result === "forked") return "differs";
    if (result === "own" || writtenAt(version) === writtenAt(draft)) return "";
    // Other devices may still have the versions that this draft was based on.
    const over = historyOf(version, { over: ancestorsOf(draft) });
    const isDone = safely(() => rules.write({ ...version, over }) && pictures.change(pictures.pictureOf(version)));
    if (!isDone) return "no-room";
    if (isEqual(draft, version)) return "";
    return saved.all().some((each) => writtenAt(each) === writtenAt(draft)) ? "replaced" : "newer";
  }

  return {
    picture,
    changePicture: (next) =>
      safely(() => {
        const [draft, stored] = [current(), rules.now()];
        // This device can't show a picture that was chosen on another one. It is kept there, with a copy of the draft.
        const isKept = !pictures.isMissing(draft) || putSeparately(draft);
        if (!isKept || !removePicture(draft) || !pictures.change(next)) return false;
        if (!writtenAt(stored)) return true;
        const changed = { ...stored, localPicture: undefined, ...nextVersion(stored) };
        return rules.write(pictures.withPicture(changed, next));
      }),
    saveCopy,
    saveIfChanged: () => isUnchanged(rules.now()) || isBlank() || saveCopy(),
    addDraft(given, picture) {
      const draft = updatedDraft(given, picture, rules.rows());
      const isSaved = () => isUnchanged(draft) || put(pictures.withPicture(withIdAndTime(draft), picture));
      return rules.isEmpty(draft, picture) || safely(() => isSaved() && pictures.store(picture));
    },
    open,
    edit(row) {
      const unsaved = unsavedDraftOf(row);
      const now = rules.now();
      const isOpen = unsaved !== undefined && unsaved.id === now.id && writtenAt(unsaved) === writtenAt(now);
      return isOpen || open(unsaved ?? versionIn(row));
    },
    unsavedDraftOf,
    isSameCreation(draft, other) {
      const rows = rules.rows();
      const row = storedRow(rows, draft);
      return row !== undefined && row === storedRow(rows, other);
    },
    savedDrafts: () => allSaved().map((draft) => ({ draft, picture: pictures.pictureOf(draft) })),
    deleteDraft(id) {
      const deleted = allSaved().filter((draft) => draft.id === id);
      return saved.change((drafts) => drafts.filter((draft) => draft.id !== id)) && deleted.every(removePicture);
    },
    catchUp() {
      // The member's drafts may have come back to the device since the page was opened.
      updateOlderDrafts(device, places, rules);
      tidy();
      const row = storedRow(rules.rows(), rules.now());
      const news = updateTo(row && versionIn(row));
      if (news === "differs" || !isUnchanged(rules.now())) return news;
      const copy = saved.all().find(({ id }) => id === rules.now().id);
      const later = updateTo(copy);
      return later === "differs" ? news : later || news;
    },
    beginSave() {
      const draft = withIdAndTime(rules.now());
      // With a new time, an unchanged draft counts as changed until it is saved: it is kept if another one is opened.
      const changed = isUnchanged(draft) ? { ...draft, ...nextVersion(draft) } : draft;
      const sent = timeAfter(writtenAt(changed), ...ancestorsOf(changed));
      return rules.write({ ...changed, over: historyOf({ over: [...ancestorsOf(changed), sent] }) }) ? sent : "";
    },
    keepReplaced(row) {
      const version = versionIn(row);
      const news = updateTo(version);
      if (news !== "differs") return news;
      const { over, ...draft } = rules.now();
      const isKept = safely(
        () => putSeparately(version) && rules.write({ ...draft, over: historyOf({ over }, version) }),
      );
      return isKept ? "kept" : "no-room";
    },
    keepReplacedRow(creation) {
      const row = rules.rows().find(({ id }) => id === creation.id);
      const version = versionIn(row ?? creation);
      const hasForked = compareVersions(version, versionIn(creation), isEqual) === "forked";
      return !hasForked || safely(() => putSeparately(version));
    },
    noteAddress(address) {
      const draft = current();
      const withAddress = (each: Fields) => pictures.withPicture({ ...each, localPicture: undefined }, address);
      const isSame = ({ localPicture }: Fields) => Boolean(localPicture) && localPicture === draft.localPicture;
      const note = () => pictures.change(address) && rules.write(withAddress(rules.now()));
      const noteInSaved = () =>
        saved.change((drafts) => drafts.map((each) => (isSame(each) ? withAddress(each) : each)));
      // A full device only has room for the address in place of the data.
      if (!safely(note)) safely(() => device.remove(places.picture) && note() && noteInSaved());
      return () => {
        noteInSaved();
        pictures.remove(draft);
      };
    },
  };
}
