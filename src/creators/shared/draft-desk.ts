import { type Fields, recordsOf, textOf, wordOf } from "../../kit/read";
import { changeJson, readJson, type Store } from "../../kit/storage";

/**
 * A creator's desk: one draft is being written, the others lie aside. Each has its picture on the device once, beside
 * its words. Whatever is to be written next takes the place of a draft only after that lies safe.
 */
export interface DraftDesk {
  /** The picture of the draft that is being written: its data, its address, or empty. */
  picture(): string;
  /** These answer whether the device had room; without it nothing has changed. */
  changePicture(picture: string): boolean;
  /** The same picture now has an address, which stands for its data. */
  noteAddress(address: string): void;
  /** Lays a copy of this draft aside, in the place of the one with its id, else first. Its picture is the current one. */
  keep(draft: Fields): boolean;
  /** Lays a draft aside that isn't the one being written. */
  shelve(draft: Fields, picture: string): boolean;
  /** Goes on with another draft, or with a new one (no draft at all). */
  open(draft: Fields | null, picture?: string): boolean;
  /** What lies aside, each with its picture. */
  aside(): { draft: Fields; picture: string }[];
}

export interface DeskPlaces {
  /** The draft that is being written, whatever keys it has. */
  current: readonly string[];
  /** Its picture. With a dot and a draft's id it is the picture of one that lies aside. */
  picture: string;
  aside: string;
  /** How many lie aside; the ones put there first make room. */
  most: number;
}

export interface DeskRules {
  now(): Fields;
  /** Puts a draft in the place of the one that is being written; null empties it. */
  write(draft: Fields | null): boolean;
  /** Whether a draft needs no copy: nothing is written there, or it is stored elsewhere word for word. */
  isSafe(draft: Fields, picture: string): boolean;
}

export function draftDesk(device: Store, places: DeskPlaces, rules: DeskRules): DraftDesk {
  const picture = () => device.read(places.picture) ?? "";
  const pictureAside = (id: unknown) => `${places.picture}.${wordOf(id)}`;
  const aside = () => readJson(device, places.aside, recordsOf);
  /** A draft aside that is written on shares the current picture until one of them gets another. */
  const sharesPicture = (id: unknown) =>
    aside().some((draft) => draft.id === id && draft.localPortrait === undefined) &&
    device.read(pictureAside(id)) === null;

  function putAside({ localPortrait: _, ...draft }: Fields): boolean {
    const drafts = changeJson(device, places.aside, recordsOf, (older) =>
      withDraft(older, draft).slice(0, places.most),
    );
    const known = new Set(drafts?.map(({ id }) => pictureAside(id)));
    for (const key of device.keys()) {
      if (drafts && key.startsWith(`${places.picture}.`) && !known.has(key)) device.remove(key);
    }
    return drafts !== null;
  }

  /** All of it or nothing. */
  function together(work: () => boolean): boolean {
    const ownKeys = () =>
      device.keys().filter((key) => [...places.current, places.aside].includes(key) || key.startsWith(places.picture));
    const before = ownKeys().map((key) => [key, device.read(key) ?? ""] as const);
    if (work()) return true;
    for (const key of ownKeys()) device.remove(key);
    for (const [key, text] of before) device.write(key, text);
    return false;
  }

  /** The current draft gives way, and its picture moves with it. */
  function clear(): boolean {
    const draft = rules.now();
    const given = picture();
    const isSafe = rules.isSafe(draft, given);
    const needsPicture = !isSafe || sharesPicture(draft.id);
    device.remove(places.picture);
    return (isSafe || putAside(draft)) && (!needsPicture || device.write(pictureAside(draft.id), given));
  }

  return {
    picture,
    changePicture: (next) =>
      together(() => {
        const { id } = rules.now();
        return (!sharesPicture(id) || device.write(pictureAside(id), picture())) && device.write(places.picture, next);
      }),
    noteAddress: (address) => void device.write(places.picture, address),
    keep: (draft) =>
      together(() => {
        device.remove(pictureAside(draft.id));
        return putAside(draft);
      }),
    shelve: (draft, given) => together(() => putAside(draft) && device.write(pictureAside(draft.id), given)),
    open: (next, given = "") =>
      together(() => {
        if (!clear()) return false;
        if (next && device.read(pictureAside(next.id)) === given) device.remove(pictureAside(next.id));
        return rules.write(next) && (!next || device.write(places.picture, given));
      }),
    aside: () =>
      aside().map((draft) => ({
        draft,
        picture:
          device.read(pictureAside(draft.id)) ??
          textOf(draft.localPortrait, draft.id === rules.now().id ? picture() : ""),
      })),
  };
}

/** Whoever writes a part of a creation alone leaves the rest as it lies. */
const withDraft = (drafts: readonly Fields[], draft: Fields): readonly Fields[] =>
  drafts.some(({ id }) => id === draft.id)
    ? drafts.map((each) => (each.id === draft.id ? { ...each, ...draft } : each))
    : [draft, ...drafts];
