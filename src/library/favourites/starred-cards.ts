import { accountStore } from "../../backend/account-store";
import { eachOf, recordOf, textOf, textsOf } from "../../kit/read";
import { changeJson, readJson, type Store } from "../../kit/storage";
import { favouriteKeys, renameFavourite } from "./favourites";

/**
 * A favourite is only a name, and what the service shows isn't on the device. So a card says what stands behind it, and
 * its star keeps that: Favorites can show the thing as the member saw it, and lead back there.
 */
export interface StarredCard {
  id: string;
  subtitle: string;
  title: string;
  description: string;
  tags: readonly string[];
  image: string;
  /** Who has published it. */
  creator?: string;
}

const CARDS_KEY = "rerozora-favorite-cards";

const behind = new WeakMap<Element, StarredCard>();

export const describeCard = (card: Element, thing: StarredCard): void => void behind.set(card, thing);

/**
 * Called once the star is kept or gone. What is no favourite any more goes too; a full device keeps the star
 * all the same.
 */
export function keepStarredCard(key: string, card: Element, device: Store = accountStore): void {
  const thing = behind.get(card);
  if (!thing) return;
  const favourites = new Set(favouriteKeys(device));
  changeJson(device, CARDS_KEY, recordOf, (cards) =>
    Object.fromEntries(Object.entries({ ...cards, [key]: thing }).filter(([each]) => favourites.has(each))),
  );
}

/** Whatever was renamed since it was starred keeps its star, note and tags: what stands behind the card tells it. */
export function followRenamed(
  shown: Iterable<readonly [key: string, card: Element]>,
  device: Store = accountStore,
): void {
  const favourites = new Set(favouriteKeys(device));
  const starred = [...starredCards(device)].filter(([key, { id }]) => id !== "" && favourites.has(key));
  if (starred.length === 0) return;
  for (const [key, card] of shown) {
    const thing = behind.get(card);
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
