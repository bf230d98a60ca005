import { eachOf, parseJson, recordOf, textOf } from "../../kit/read";
import { allOrNothing, readJson, type Store } from "../../kit/storage";
import { storePendingDraft } from "../pending-drafts";
import { accountPlace } from "./account-keys";

/**
 * While a story's character is open in the character creator, it takes the place of the member's own draft. That draft
 * is kept in this tab under this key, and comes back when the member leaves the character.
 */
export const STUDIO_KEY = "rerozora-character-studio-context";

/**
 * `owner` is the current owner of the device's data. If the member who opened the character has signed out, their draft
 * isn't put back for the next one.
 */
export function endStudioVisit(device: Store, tab: Store, owner: string): void {
  const visit = readJson(tab, STUDIO_KEY, recordOf);
  tab.remove(STUDIO_KEY);
  if (textOf(visit.owner, owner) !== owner) return;
  const previous = Object.entries(eachOf(visit.previous, (text) => textOf(text)));
  // If the member has opened another draft since, it stays. Their earlier draft is among the saved ones.
  const { id = null, updated } = recordOf(recordOf(visit.opened).draft);
  const written = previous.map(([key]) => [key, device.read(key) ?? ""] as const);
  const drafts = written.map(([, text]) => recordOf(parseJson(text))).filter((draft) => draft.id === id);
  if (id !== null && drafts.length === 0) return;
  // Changes that the member made after opening the character, in any tab, aren't in the story yet. They are kept.
  const isUnsaved = id !== null && drafts.some((draft) => textOf(draft.updated) > textOf(updated));
  // If a full device has no room for both drafts, the character stays open.
  allOrNothing(
    device,
    (key) => accountPlace(key) !== null,
    () => {
      for (const [key] of previous) device.remove(key);
      const isKept = !isUnsaved || !written[0] || storePendingDraft(device, written[0][0], Object.fromEntries(written));
      return isKept && previous.every(([key, text]) => !text || putBack(device, key, text));
    },
  );
}

/** The draft's picture may also be stored under its own name. A full device has room for it only once. */
function putBack(device: Store, key: string, text: string): boolean {
  for (const copy of device.keys()) if (copy.startsWith(`${key}.`) && device.read(copy) === text) device.remove(copy);
  return device.write(key, text);
}
