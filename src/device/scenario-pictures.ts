import { accountStore } from "../backend/account-store";
import { type Backend, currentMemberId } from "../backend/client";
import type { ContentItem } from "../backend/transport/records";
import { pictureAddress } from "../kit/address";
import { latest } from "../kit/latest";
import { eachOf, recordOf, textOf } from "../kit/read";
import { changeJson, readJson } from "../kit/storage";
import { listOwnCreations, listPublished } from "../service/library";
import type { SavedRp } from "../service/stories";

/**
 * The pictures of scenarios by id; empty for those without one. A list of RPs names its scenarios but has no pictures,
 * and loading all scenarios each time would cost too much. So the device keeps the pictures that Home, Library and My
 * Creations have shown. Some are from the member's private scenarios, so they are kept with the member's own data.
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

/**
 * Loads the pictures that this device doesn't know yet, for the scenarios of these RPs. A scenario that no longer
 * exists counts as one without a picture.
 */
export async function loadMissingPictures(backend: Backend, rps: readonly SavedRp[]): Promise<void> {
  const sameMember = latest(currentMemberId).start();
  const unknown = () => {
    const known = knownPictures();
    return rps.flatMap(({ scenarioId: id }) => (known.has(id) ? [] : [{ id, kind: "scenario", image: "" }]));
  };
  for (const ask of [listOwnCreations, (service: Backend) => listPublished(service, "scenario")]) {
    if (unknown().length === 0) return;
    const items = await ask(backend);
    if (!sameMember()) return;
    rememberPictures(items);
  }
  rememberPictures(unknown());
}
