import { writtenAt } from "../../backend/cloud-sync/words";
import { isPictureData } from "../../kit/address";
import { type Fields, recordOf, textOf, wordOf } from "../../kit/read";
import type { Store } from "../../kit/storage";
import type { AccountCreation } from "./account-creation";
import { memberOf } from "./confirmed-save";
import type { Creation } from "./creation";
import type { DraftDesk } from "./draft-desk";
import { isCounted } from "./is-draft-of";
import type { KeptDraft } from "./kept-draft";
import { JOINED, type Joining, type SavedVersions } from "./newer-version";
import { accountId, inAccount, type PrivateSave, savePrivately } from "./private-save";
import { laterThan, madeOf, timeOf, versionsBefore } from "./versions";

export interface LatestSave extends Pick<PrivateSave, "backend" | "device" | "kind"> {
  tab: Store;
  draft: KeptDraft<Fields>;
  desk: DraftDesk;
  versions: SavedVersions;
  freshId(): string;
  /** What the device's list has of it. */
  listed: Fields | undefined;
  draftOf(saved: AccountCreation): Fields;
  /** The draft as it is sent. `saved` is what the account has of it, or the device's list. */
  creation(saved: Fields | undefined): Creation;
}

/** What was saved, and what of it had come from another device. */
export interface Saved {
  creation: Creation & { id: string };
  joining: Joining;
}

/** Saves a draft to the account over the latest version there, whose newer words join it first. */
export async function saveLatest(save: LatestSave): Promise<Saved> {
  const { backend, tab, kind, device, draft, desk, versions, listed } = save;
  if (!textOf(draft.now().title).trim()) throw new Error("A name or title is required.");
  // By its id a creation is found again whose answer gets lost, also when the device had no room for the draft.
  if (!draft.now().id) draft.change(new Map([["id", save.freshId()]]));
  const draftId = draft.now().id;
  const remembered = `rerozora.remote.creation.${kind}.${wordOf(draftId)}`;
  const known = (!isCounted(draftId) && tab.read(remembered)) || accountId(listed);

  const member = memberOf({ backend, device });
  const latest = await inAccount({ backend, kind }, draft.now(), known);
  if (!member.hasDevice()) throw new Error("Your account changed. Please sign in again.");
  // Nothing joins, is saved in the place of, or gets the picture of, what has been opened there meanwhile. That may be
  // an older copy of the same draft, which has none of the newer words.
  let since = "";
  const isOnDesk = () => draft.now().id === draftId && writtenAt(draft.now()) >= since;
  const stayOnDesk = () => {
    if (!isOnDesk()) throw new Error(`Another ${kind} is now open. Resume yours from My Drafts.`);
  };
  stayOnDesk();
  draft.settle();
  const joining = latest
    ? versions.join({ draft: save.draftOf(latest), picture: textOf(latest.image), over: latest.over })
    : "same";
  if (joining === "no-room") throw new Error(JOINED[joining]);

  // From now on it is later than each copy that was laid aside here.
  draft.change(new Map());
  since = writtenAt(draft.now());
  const given = save.creation(latest ?? listed);
  const before = recordOf(latest?.creatorDraft ?? listed?.creatorDraft);
  const here = { over: listed?.over, at: writtenAt(recordOf(listed?.creatorDraft)) };
  const over = versionsBefore({ over: madeOf(draft.now()) }, here, { over: latest?.over, at: writtenAt(before) });
  const at = laterThan(...over, writtenAt(given.creatorDraft));
  // Another device may have the draft with which it was first saved, and knows it by that one's id.
  const creatorDraft = {
    ...given.creatorDraft,
    id: before.id || given.creatorDraft.id,
    ...timeOf(given.creatorDraft, at),
  };
  const picture = {
    noteAddress: desk.noteAddress,
    now() {
      stayOnDesk();
      return desk.picture();
    },
  };
  const creation = await savePrivately({
    ...{ backend, device, kind, picture },
    id: latest?.id ?? known,
    creation: { ...given, creatorDraft, over },
    noteSent(isSent) {
      if (!isOnDesk()) return;
      const picture = desk.picture();
      // One that was chosen during the upload has no address yet.
      versions.noteSent(isSent ? creatorDraft : null, isPictureData(picture) ? "" : picture);
    },
  });
  tab.write(remembered, creation.id);
  // A copy from a device whose clock is fast may be later, and was never sent.
  if (isOnDesk() && recordOf(draft.now().sent).at === at) versions.note(creatorDraft, textOf(creation.image));
  return { creation, joining };
}
