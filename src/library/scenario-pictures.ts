import type { Backend } from "../backend/client";
import type { ContentItem } from "../backend/transport/records";
import { pictureAddress } from "../kit/address";
import { recordOf, recordsOf, textOf } from "../kit/read";
import { readJson, tabStore, writeJson } from "../kit/storage";

type Pictures = ReadonlyMap<string, string>;

const KEY = "rerozora.scenario-pictures";

/** Home and Library know every published picture. What they have loaded, My RPs needn't ask for again. */
export function rememberPictures(items: readonly ContentItem[]): void {
  const known = items.filter(({ kind, image }) => kind === "scenario" && image).map(({ id, image }) => [id, image]);
  writeJson(tabStore, KEY, Object.fromEntries(known));
}

/** The pictures of the published scenarios by id. A list of RPs names its scenarios, but carries no pictures. */
export async function scenarioPictures(backend: Backend): Promise<Pictures> {
  const known = readJson(tabStore, KEY, recordOf);
  if (Object.keys(known).length === 0) {
    const answer = await backend.edge("zeduzururizi-core", "list_public_content", { item_type: "scenario" });
    const items = recordsOf(answer).map(backend.mapItem);
    rememberPictures(items);
    return new Map(items.map(({ id, image }) => [id, image]));
  }
  return new Map(Object.entries(known).map(([id, picture]) => [id, pictureAddress(textOf(picture))]));
}
