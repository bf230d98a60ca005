import { eachOf, parseJson, recordOf, textOf, wordOf } from "../../kit/read";
import { readJson, type Store } from "../../kit/storage";
import { letDraftWait } from "../waiting-drafts";

/**
 * While a character of a story is open in the character creator, it lies in the place of the member's own draft. That
 * waits meanwhile in the tab that opened the story's, and comes back when the visit ends.
 */
export const STUDIO_KEY = "rerozora-character-studio-context";

/** `owner` is whose the device's data is now: somebody else never finds the draft of the member who has left. */
export function endStudioVisit(device: Store, tab: Store, owner: string): void {
  const visit = readJson(tab, STUDIO_KEY, recordOf);
  tab.remove(STUDIO_KEY);
  if (textOf(visit.owner, owner) !== owner) return;
  const previous = Object.entries(eachOf(visit.previous, (text) => textOf(text)));
  // Who has gone on with another draft meanwhile keeps it. Their earlier one was put aside.
  const { id = null, updated } = recordOf(recordOf(visit.opened).draft);
  const written = previous.map(([key]) => [key, device.read(key) ?? ""] as const);
  const drafts = written.map(([, text]) => recordOf(parseJson(text))).filter((draft) => draft.id === id);
  if (id !== null && drafts.length === 0) return;
  for (const [key] of previous) device.remove(key);
  // What was written since, in whichever tab, is in no story yet.
  const isUnsaved = id !== null && drafts.some((draft) => textOf(draft.updated) > textOf(updated));
  if (isUnsaved && written[0]) letDraftWait(device, written[0][0], Object.fromEntries(written));
  const ids = previous.map(([, text]) => wordOf(recordOf(parseJson(text)).id)).filter(Boolean);
  for (const [key, text] of previous) {
    if (!text) continue;
    // The draft was put aside as well, and its picture lies on the device once. Other drafts may have the same one.
    const copies = ids.map((each) => `${key}.${each}`).filter((each) => device.read(each) === text);
    for (const copy of copies) device.remove(copy);
    device.write(key, text);
  }
}
