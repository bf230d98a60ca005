import { hear } from "../kit/events";
import { currentMemberId } from "./client";
import { storedMemberId } from "./transport/session-storage";

/** What a member has searched for isn't for the next one's eyes, who signs in while the page is open. */
export function emptyForOthers(search: HTMLInputElement): void {
  let searcher = storedMemberId();
  hear("rerozora:session", () => {
    const member = currentMemberId();
    if (!member || member === searcher) return;
    // What a visitor searches for goes on with whoever signs in.
    const isOther = searcher !== null;
    searcher = member;
    if (!isOther || search.value === "") return;
    search.value = "";
    search.dispatchEvent(new Event("input", { bubbles: true }));
  });
}
