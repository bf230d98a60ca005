import { eachOf, parseJson, textOf } from "../kit/read";
import { allOrNothing, type Store } from "../kit/storage";
import { freshSuffix } from "./recovery-copies";

const PREFIX = "rerozora.waiting-draft.";

/** The values of a draft, by their storage keys. */
export type DraftValues = Readonly<Record<string, string>>;

/** Returns false if the device has no room for the draft. */
export const storePendingDraft = (device: Store, draft: string, values: DraftValues): boolean =>
  device.write(`${PREFIX}${draft}.${freshSuffix()}`, JSON.stringify(values));

/**
 * Moves pending drafts to a creator's saved drafts, oldest first. A draft is pending if another one was being written
 * when its member signed in. `draft` is the creator's first key in `account-keys.ts`. `save` saves one draft and returns
 * whether that worked.
 */
export function savePendingDrafts(device: Store, draft: string, save: (values: DraftValues) => boolean): void {
  const places = device.keys().filter((key) => key.startsWith(`${PREFIX}${draft}.`));
  for (const place of places.sort()) {
    const values = eachOf(parseJson(device.read(place)), (text) => textOf(text));
    // A full device has no room to store a draft twice, even for a moment.
    allOrNothing(
      device,
      () => true,
      () => device.remove(place) && save(values),
    );
  }
}
