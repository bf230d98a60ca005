import { eachOf, parseJson, textOf } from "../kit/read";
import type { Store } from "../kit/storage";
import { freshSuffix } from "./recovery-copies";

const PREFIX = "rerozora.waiting-draft.";

/** What a draft's keys held, each under its name. */
export type DraftValues = Readonly<Record<string, string>>;

/** False when the device has no room for it. */
export const letDraftWait = (device: Store, draft: string, values: DraftValues): boolean =>
  device.write(`${PREFIX}${draft}.${freshSuffix()}`, JSON.stringify(values));

/**
 * Hands a creator the drafts that gave way to what was being written when their member signed in, oldest first.
 * `draft` is the first key of the creator's own in `account-keys.ts`. What `shelve` has put among the saved drafts
 * (true) waits no more.
 */
export function shelveWaitingDrafts(device: Store, draft: string, shelve: (values: DraftValues) => boolean): void {
  const places = device.keys().filter((key) => key.startsWith(`${PREFIX}${draft}.`));
  for (const place of places.sort()) {
    if (shelve(eachOf(parseJson(device.read(place)), (text) => textOf(text)))) device.remove(place);
  }
}
