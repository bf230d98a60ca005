import { ancestorsOf, historyOf, timeAfter, timeField, writtenAt } from "../../backend/cloud-sync/versions";
import { isPictureData } from "../../kit/address";
import { type Fields, recordOf, textOf, wordOf } from "../../kit/read";
import type { Store } from "../../kit/storage";
import { memberOf } from "../shared/confirmed-save";
import type { Creation } from "../shared/creation";
import { isCounted } from "../shared/is-draft-of";
import type { KeptDraft } from "../shared/kept-draft";
import { accountId, inAccount, type PrivateSave, savePrivately } from "../shared/private-save";
import type { DraftDesk } from "./draft-desk";
import { NEWS, type News } from "./news";

export interface LatestSave extends Pick<PrivateSave, "backend" | "device" | "kind"> {
  tab: Store;
  draft: KeptDraft<Fields>;
  desk: DraftDesk;
  freshId(): string;
  /** What the device's list has of it. */
  listed: Fields | undefined;
  /** The draft as it is sent. `saved` is what the account has of it, or the device's list. */
  creation(saved: Fields | undefined): Creation;
}

/** What was saved, and what another device had saved in the meantime. */
export interface Saved {
  creation: Creation & { id: string };
  news: News;
}

/** Saves a draft to the account, in the place of the latest version there. */
export async function saveToAccount(save: LatestSave): Promise<Saved> {
  const { backend, tab, kind, device, draft, desk, listed } = save;
  if (!textOf(draft.now().title).trim()) throw new Error("A name or title is required.");
  // By its id a creation is found again whose answer gets lost, also when the device had no room for the draft.
  if (!draft.now().id) draft.change(new Map([["id", save.freshId()]]));
  const draftId = draft.now().id;
  const remembered = `rerozora.remote.creation.${kind}.${wordOf(draftId)}`;
  const known = (!isCounted(draftId) && tab.read(remembered)) || accountId(listed);

  const member = memberOf({ backend, device });
  draft.settle();
  const sent = desk.beginSave();
  // What is opened there in the meantime isn't saved in its place. It may be an older copy of the same draft.
  const stayOnDesk = () => {
    const now = draft.now();
    const isThere = sent ? ancestorsOf(now).includes(sent) : now.id === draftId;
    if (!isThere) throw new Error(`Another ${kind} is now open. Resume yours from My Drafts.`);
  };
  const latest = await inAccount({ backend, kind }, draft.now(), known);
  if (!member.hasDevice()) throw new Error("Your account changed. Please sign in again.");
  stayOnDesk();
  draft.settle();
  const news = [latest, listed].map((saved) => saved && desk.keepReplaced(saved)).find(Boolean) ?? "";
  if (news === "no-room") throw new Error(NEWS[news]);

  const given = save.creation(latest ?? listed);
  const before = recordOf(latest?.creatorDraft ?? listed?.creatorDraft);
  const creatorDraft = {
    ...given.creatorDraft,
    // Another device may have the draft with which it was first saved, and knows it by that one's id.
    id: before.id || given.creatorDraft.id,
    ...timeField(given.creatorDraft, sent || timeAfter(writtenAt(draft.now()))),
    over: historyOf(draft.now()),
    // A picture from here is uploaded with the draft. One that only another device has waits there.
    localPicture: isPictureData(desk.picture()) ? undefined : draft.now().localPicture,
  };
  let pictureIsSaved = () => {};
  const picture = {
    noteAddress(address: string) {
      pictureIsSaved = desk.noteAddress(address);
    },
    now() {
      stayOnDesk();
      return desk.picture();
    },
  };
  const creation = await savePrivately({
    ...{ backend, device, kind, picture },
    id: latest?.id ?? known,
    creation: { ...given, creatorDraft },
  });
  pictureIsSaved();
  tab.write(remembered, creation.id);
  return { creation, news };
}
