import { ancestorsOf, historyOf, isBasedOn, timeAfter, timeField, writtenAt } from "../../backend/cloud-sync/versions";
import { isPictureData } from "../../kit/address";
import { type Fields, looseTextOf, recordOf, textOf } from "../../kit/read";
import type { Store } from "../../kit/storage";
import { memberOf } from "../shared/confirmed-save";
import type { Creation } from "../shared/creation";
import type { CurrentDraft } from "../shared/current-draft";
import { isShortNumber } from "../shared/is-draft-of";
import { accountId, findInAccount, type PrivateSave, savePrivately } from "../shared/private-save";
import type { DraftDesk } from "./draft-desk";
import { NEWS, type News } from "./news";

export interface AccountSave extends Pick<PrivateSave, "backend" | "device" | "kind"> {
  tab: Store;
  draft: CurrentDraft<Fields>;
  desk: DraftDesk;
  freshId(): string;
  /** The creation in the device's list, if it was saved before. */
  listed: Fields | undefined;
  /** Returns the creation to send. `saved` is the version in the account, or else in the device's list. */
  creation(saved: Fields | undefined): Creation;
}

/** The saved creation, and whether another device had saved a newer version. */
export interface Saved {
  creation: Creation & { id: string };
  news: News;
}

/**
 * Saves the current draft to the account. A newer version there is opened instead, or goes to My Drafts if the draft
 * has changes of its own.
 */
export async function saveToAccount(save: AccountSave): Promise<Saved> {
  const { backend, tab, kind, device, draft, desk, listed } = save;
  if (!textOf(draft.now().title).trim()) throw new Error("A name or title is required.");
  // If the answer gets lost, the next save finds the creation by this id.
  if (!draft.now().id) draft.change(new Map([["id", save.freshId()]]));
  const draftId = draft.now().id;
  const rememberedKey = `rerozora.remote.creation.${kind}.${looseTextOf(draftId)}`;
  const known = (!isShortNumber(draftId) && tab.read(rememberedKey)) || accountId(listed);

  const member = memberOf({ backend, device });
  draft.flush();
  const begun = draft.now();
  const sent = desk.beginSave();
  // Another draft may have been opened during the save, even an older copy of the same one. That one isn't saved.
  const checkIsOpen = () => {
    const now = draft.now();
    // Another tab that saves the same draft at this moment may overwrite the ancestors.
    const isSame = now.id === draftId && isBasedOn(now, begun);
    const isOpen = isSame || (sent ? ancestorsOf(now).includes(sent) : now.id === draftId);
    if (!isOpen) throw new Error(`Another ${kind} is now open. Resume yours from My Drafts.`);
  };
  const latest = await findInAccount({ backend, kind }, draft.now(), known);
  if (!member.hasDevice()) throw new Error("Your account changed. Please sign in again.");
  checkIsOpen();
  draft.flush();
  const news = [latest, listed].map((saved) => saved && desk.keepReplaced(saved)).find(Boolean) ?? "";
  if (news === "no-room") throw new Error(NEWS[news]);

  const given = save.creation(latest ?? listed);
  const before = recordOf(latest?.creatorDraft ?? listed?.creatorDraft);
  const creatorDraft = {
    ...given.creatorDraft,
    // Other devices may still have the draft from the first save, and recognise the creation by its id.
    id: before.id || given.creatorDraft.id,
    ...timeField(given.creatorDraft, sent || timeAfter(writtenAt(draft.now()))),
    over: historyOf(draft.now()),
    // This device's picture is uploaded with the draft. One that only another device has is uploaded there later.
    localPicture: isPictureData(desk.picture()) ? undefined : draft.now().localPicture,
  };
  let pictureIsSaved = () => {};
  const picture = {
    noteAddress(address: string) {
      pictureIsSaved = desk.noteAddress(address);
    },
    now() {
      checkIsOpen();
      return desk.picture();
    },
  };
  const creation = await savePrivately({
    ...{ backend, device, kind, picture },
    id: latest?.id ?? known,
    creation: { ...given, creatorDraft },
  });
  pictureIsSaved();
  // The account's version may take the draft's place now, but not that of text typed since the save began.
  draft.flush();
  tab.write(rememberedKey, creation.id);
  return { creation, news };
}
