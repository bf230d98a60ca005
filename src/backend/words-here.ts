import { lastingDevice } from "../kit/lasting-store";
import { openPages } from "../kit/open-pages";
import { tabStore } from "../kit/storage";
import { oncePerPause } from "../kit/wait";
import { type KeptWords, keptWords, TYPING_PAUSE } from "./kept-words";

const open = new Map<string, KeptWords>();
const atPause = oncePerPause(TYPING_PAUSE);

/** What a member has said in one place and what hasn't arrived there, as this page has it. */
export function wordsHere(member: string, place: string): KeptWords {
  if (open.size === 0) keepWithThePage();
  const key = `${member} ${place}`;
  const words =
    open.get(key) ?? keptWords({ device: lastingDevice, tab: tabStore, pages: openPages, atPause }, member, place);
  open.set(key, words);
  return words;
}

const settleAll = (): boolean => [...open.values()].map((words) => words.settle()).every(Boolean);

/**
 * The last letters don't wait for a pause. Where the device takes nothing, the browser asks before the page is left.
 */
function keepWithThePage(): void {
  window.addEventListener("pagehide", settleAll);
  document.addEventListener("visibilitychange", () => document.hidden && settleAll());
  window.addEventListener("beforeunload", (event) => {
    if (!settleAll()) event.preventDefault();
  });
}
