import { reasonOf } from "../../kit/reason";
import type { RpChatApp } from "../app/app-types";
import { toast } from "../app/toast";
import { AT_ODDS } from "../model/at-odds";

/**
 * Changes that couldn't be saved outlast the page, and go again by themselves: when the story opens, when the
 * connection is back and when the member returns. Only where the device has no room for them does the browser warn.
 */
export function saveAgain(app: RpChatApp): void {
  const { model } = app;
  const tryAgain = () => {
    const { isSaved, isWaiting } = model;
    if (isSaved) return;
    // After a refusal the story is only looked at once more: what stays typed is not saved by that.
    const tell = (words: string) => isWaiting && toast(app, words);
    model.save().then(
      // What wasn't, since newer words stand there, is asked about.
      () => model.data.formDrafts[AT_ODDS] ?? tell(model.words.saved),
      (failure: unknown) => tell(reasonOf(failure, "Your last changes could not be saved yet.")),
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
