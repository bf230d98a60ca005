import { reasonOf } from "../../kit/reason";
import type { RpChatApp } from "../app/app-types";
import { toast } from "../app/toast";
import { CONFLICTS_DRAFT } from "../model/text-conflicts";

/**
 * Changes that couldn't be saved are kept on this device. They are saved when the story opens, when the connection is
 * back and when the member returns. The browser only warns before closing the page if the device has no room for them.
 */
export function saveAgain(app: RpChatApp): void {
  const { model } = app;
  const tryAgain = () => {
    const { isSaved, isWaiting } = model;
    if (isSaved) return;
    // If no change is waiting, `save` only finds out whether an earlier one has arrived. There is nothing to say then.
    const showToast = (words: string) => isWaiting && toast(app, words);
    model.save().then(
      // If another device has changed the same text, the member is asked instead (`ask-about-conflicts.ts`).
      () => model.data.formDrafts[CONFLICTS_DRAFT] ?? showToast(model.texts.saved),
      (failure: unknown) => showToast(reasonOf(failure, "Your last changes could not be saved yet.")),
    );
  };
  window.addEventListener("online", tryAgain);
  document.addEventListener("visibilitychange", () => {
    if (document.visibilityState === "visible") tryAgain();
    else model.keepUnsaved();
  });
  window.addEventListener("pagehide", () => model.keepUnsaved());
  window.addEventListener("beforeunload", (event) => {
    if (!model.keepUnsaved()) event.preventDefault();
  });
  tryAgain();
}
