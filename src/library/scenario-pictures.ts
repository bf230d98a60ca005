import type { ContentItem } from "../backend/transport/records";
import { pictureAddress } from "../kit/address";
import { eachOf, textOf } from "../kit/read";
import { deviceStore, readJson, writeJson } from "../kit/storage";

/**
 * The pictures of the published scenarios by id. A list of RPs names its scenarios, but carries no pictures, so the device
 * keeps those that Home and Library have shown: to ask for the whole library again would cost far more than it gives.
 */
const KEY = "rerozora.scenario-pictures";

export function rememberPictures(items: readonly ContentItem[]): void {
  const known = items.filter(({ kind, image }) => kind === "scenario" && image).map(({ id, image }) => [id, image]);
  writeJson(deviceStore, KEY, Object.fromEntries(known));
}

export function knownPictures(): ReadonlyMap<string, string> {
  const known = readJson(deviceStore, KEY, (value) => eachOf(value, (picture) => pictureAddress(textOf(picture))));
  return new Map(Object.entries(known));
}
