import { accountStore } from "../backend/account-store";
import type { ContentItem } from "../backend/transport/records";
import { pictureAddress } from "../kit/address";
import { eachOf, recordOf, textOf } from "../kit/read";
import { changeJson, readJson } from "../kit/storage";

/**
 * The pictures of scenarios by id, empty for those without one. A list of RPs names its scenarios, but carries no pictures,
 * so the device keeps what Home, Library and My Creations have shown: to ask for all of them each time would cost far more
 * than it gives. The member's own are nobody else's business.
 */
const KEY = "rerozora.scenario-pictures";

export function rememberPictures(items: readonly Pick<ContentItem, "id" | "kind" | "image">[]): void {
  const known = items.filter(({ kind }) => kind === "scenario").map(({ id, image }) => [id, image]);
  changeJson(accountStore, KEY, recordOf, (before) => ({ ...before, ...Object.fromEntries(known) }));
}

export function knownPictures(): ReadonlyMap<string, string> {
  const known = readJson(accountStore, KEY, (value) => eachOf(value, (picture) => pictureAddress(textOf(picture))));
  return new Map(Object.entries(known));
}
