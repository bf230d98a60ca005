import { accountStore } from "../../backend/account-store";
import { eachOf, recordOf, textOf, textsOf } from "../../kit/read";
import { changeJson, readJson, type Store } from "../../kit/storage";
import { favouriteKeys, renameFavourite } from "./favourites";

/**
 * What a card shows, stored when the member stars it. A favourite itself is only a name, and the service's stories
 * aren't on the device. With this record, Favorites can show the story as the member saw it and lead back to it.
 */
export interface StarredCard {
  id: string;
  subtitle: string;
  title: string;
  description: string;
  tags: readonly string[];
  image: string;
  /** The id of the member who has published it. */
  creator?: string;
}

const CARDS_KEY = "rerozora-favorite-cards";

/** What the cards on this page show. */
const descriptions = new WeakMap<Element, StarredCard>();

export const describeCard = (card: Element, thing: StarredCard): void => void descriptions.set(card, thing);

/**
 * Call this after a star was added or removed. It also deletes the records of former favourites. If the device has no
 * room for the record, the star is kept without it.
 */
export function keepStarredCard(key: string, card: Element, device: Store = accountStore): void {
  const thing = descriptions.get(card);
  if (!thing) return;
  const favourites = new Set(favouriteKeys(device));
  changeJson(device, CARDS_KEY, recordOf, (cards) =>
    Object.fromEntries(Object.entries({ ...cards, [key]: thing }).filter(([each]) => favourites.has(each))),
  );
}

/**
 * Finds cards that were renamed after they were starred, by their ids, and gives the favourite the new name. It keeps
 * its star, note and tags.
 */
export function followRenamed(
  shown: Iterable<readonly [key: string, card: Element]>,
  device: Store = accountStore,
): void {
  const favourites = new Set(favouriteKeys(device));
  const starred = [...starredCards(device)].filter(([key, { id }]) => id !== "" && favourites.has(key));
  if (starred.length === 0) return;
  for (const [key, card] of shown) {
    const thing = descriptions.get(card);
    if (!thing || favourites.has(key)) continue;
    const [former] = starred.find(([each, { id }]) => id === thing.id && kindOf(each) === kindOf(key)) ?? [];
    if (former !== undefined && renameFavourite(former, key, device)) keepStarredCard(key, card, device);
  }
}

const kindOf = (key: string): string => key.slice(0, key.indexOf(":"));

export const starredCards = (device: Store = accountStore): ReadonlyMap<string, StarredCard> =>
  new Map(Object.entries(readJson(device, CARDS_KEY, (value) => eachOf(value, readCard))));

function readCard(value: unknown): StarredCard {
  const { id, title, subtitle, description, tags, image, creator } = recordOf(value);
  return {
    id: textOf(id),
    title: textOf(title),
    subtitle: textOf(subtitle),
    description: textOf(description),
    tags: textsOf(tags),
    image: textOf(image),
    creator: textOf(creator),
  };
}
