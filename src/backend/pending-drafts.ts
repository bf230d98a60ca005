import { eachOf, parseJson, textOf } from "../kit/read";
import type { Store } from "../kit/storage";
import { freshSuffix } from "./recovery-copies";

const PREFIX = "rerozora.waiting-draft.";

/** The values of a draft, by their storage keys. */
export type DraftValues = Readonly<Record<string, string>>;

/** False when the device has no room for it. */
export const storePendingDraft = (device: Store, draft: string, values: DraftValues): boolean =>
  device.write(`${PREFIX}${draft}.${freshSuffix()}`, JSON.stringify(values));

/**
 * Moves waiting drafts to a creator's saved drafts, oldest first. A draft waits if another one was being written when
 * its member signed in. `draft` is the creator's first key in `account-keys.ts`. `shelve` saves one draft and returns
 * whether that worked.
 */
export function savePendingDrafts(device: Store, draft: string, shelve: (values: DraftValues) => boolean): void {
  const places = device.keys().filter((key) => key.startsWith(`${PREFIX}${draft}.`));
  for (const place of places.sort()) {
    if (shelve(eachOf(parseJson(device.read(place)), (text) => textOf(text)))) device.remove(place);
  }
}
