import { storedMemberId } from "../../backend/transport/session-storage";
import { type LibraryCharacter, libraryCharacters, samplePortrait } from "../../device/character-library";
import { pageAddress } from "../../kit/address";
import { portraitStyle } from "../../kit/sample-portrait";
import { chatAddress } from "../../start-story/open-chat";
import { type LocalRp, localRps } from "../device-rps/device-rps";
import { type FavouriteKind, favouriteKey, favouriteKeys } from "./favourites";
import { type StarredCard, starredCards } from "./starred-cards";

/** What is shown of a favourite. Only the favourite's name is stored, so this is looked up each time. */
export interface FavouriteItem {
  key: string;
  kind: FavouriteKind;
  id?: string | number;
  visibility?: "public" | "private";
  ownedByUser?: boolean;
  title: string;
  subtitle?: string;
  description: string;
  tags: readonly string[];
  /** The number of a sample portrait, which is shown if there is no `image`. */
  portrait: number | null;
  image?: string;
  url: string;
}

const NAME = /^(?<kind>character|rp|scenario):(?<title>.*)$/s;

/** All favourites, in the order in which they were starred. */
export function favouriteItems(): FavouriteItem[] {
  const keys = favouriteKeys();
  if (keys.length === 0) return [];
  const cards = starredCards();
  const known = new Map<string, FavouriteItem>();
  for (const item of [
    ...libraryCharacters().map(characterItem),
    ...localRps().map(localRpItem),
    ...SAMPLE_SCENARIOS.map(sampleItem),
  ]) {
    // If two have the same name, the first one counts.
    if (!known.has(item.key)) known.set(item.key, item);
  }
  return keys.flatMap((key) => {
    const named = NAME.exec(key)?.groups;
    if (!named) return [];
    const kind = named.kind as FavouriteKind;
    return known.get(key) ?? cardItem(key, kind, cards.get(key)) ?? namedItem(key, kind, named.title ?? "");
  });
}

/** A story without a picture shows the castle. */
export const artStyle = (item: FavouriteItem): string =>
  item.kind === "character" || item.image || item.portrait !== null ? portraitStyle(item) : "background: var(--castle)";

const characterItem = ({ id, name, role, ...character }: LibraryCharacter): FavouriteItem => ({
  key: favouriteKey("character", name),
  kind: "character",
  id,
  visibility: character.ownedByUser ? "private" : "public",
  title: name,
  subtitle: role,
  description: character.description,
  tags: character.tags,
  portrait: samplePortrait({ id, ownedByUser: character.ownedByUser }),
  image: character.image,
  url: characterAddress(id, name, character.ownedByUser),
});

function characterAddress(id: LibraryCharacter["id"], name: string, isOwn: boolean): string {
  if (isOwn) return pageAddress("creations");
  return typeof id === "number" ? pageAddress("rp-characters") : searchAddress("character", name);
}

const localRpItem = ({ id, title, character, synopsis, status, portrait }: LocalRp): FavouriteItem => ({
  key: favouriteKey("rp", title),
  kind: "rp",
  title,
  subtitle: character,
  description: synopsis || "A story waiting to continue.",
  tags: [status],
  portrait,
  url: pageAddress("rp-detail", { id }),
});

/**
 * The page on which something from the service is found by its title. A star doesn't distinguish worlds from scenarios,
 * so both are searched.
 */
const searchAddress = (kind: FavouriteKind, title: string): string =>
  kind === "rp"
    ? pageAddress("rps", { q: title })
    : pageAddress("library", { kind: kind === "character" ? kind : "all", q: title });

function cardItem(key: string, kind: FavouriteKind, card: StarredCard | undefined): FavouriteItem | null {
  if (!card) return null;
  const url = kind === "rp" ? chatAddress(card.id) : searchAddress(kind, card.title);
  const ownedByUser = card.creator === storedMemberId();
  return { ...card, key, kind, ...(kind !== "rp" && { visibility: "public" }), ownedByUser, portrait: null, url };
}

/** For a favourite of which this device knows only the name: it was starred elsewhere, or long ago. */
const namedItem = (key: string, kind: FavouriteKind, title: string): FavouriteItem => ({
  key,
  kind,
  title,
  description: "Saved favorite. More details are not connected yet.",
  tags: [],
  portrait: null,
  url: searchAddress(kind, title),
});

/** Stories of earlier library pages, which members may have starred there. */
const SAMPLE_SCENARIOS = [
  ["Frost at Your Door", "Wintermere", "An exiled prince arrives at your doorstep during a winter storm…"],
  ["The Enigmatic Mage", "Quillon", "A powerful mage with secrets seeks your help, but nothing is simple…"],
  ["Crown of Ashes", "Emberlyn", "A fallen crown. Old rivalries. And a choice that could change everything…"],
  ["Moonlit Vows", "Selwyn", "A fragile truce, a forbidden bond, and vows written in starlight."],
  ["Whispers in the Court", "Marisol", "Secrets linger behind silk and smiles."],
  ["The Last Horizon", "Farrow", "Across broken kingdoms, a new world awaits."],
] as const;

const sampleItem = (
  [title, author, description]: (typeof SAMPLE_SCENARIOS)[number],
  portrait: number,
): FavouriteItem => ({
  key: favouriteKey("scenario", title),
  kind: "scenario",
  visibility: "public",
  title,
  subtitle: `By ${author}`,
  description,
  tags: ["Fantasy"],
  portrait,
  url: pageAddress("library"),
});
