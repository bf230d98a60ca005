import { fingerprint } from "../../backend/cloud-sync/fingerprint";
import { isPictureData } from "../../kit/address";
import { type Fields, recordOf, textOf } from "../../kit/read";
import { readJson, type Store, writeJson } from "../../kit/storage";

/*
 * A picture is uploaded when its creation is saved to the account. Until then only this device has it: the draft has
 * the picture's name in `localPicture`, also where it is synced to. Other devices show the draft's `image` instead,
 * which is the last picture that was uploaded.
 */

/** Identifies a draft's picture, to compare it with another draft's. Older versions stored the picture in the draft. */
export const pictureIn = ({ localPicture, image, localPortrait }: Fields): string =>
  textOf(localPicture) || textOf(image) || textOf(localPortrait);

const nameOf = (picture: string): string => fingerprint(picture).replace(":", "-");

const WEEK = 7 * 86_400_000;

/**
 * The pictures of one creator's drafts. The current draft's picture is stored under `key`, the others under `key` and
 * their names. An empty text means that the picture was deleted on this device.
 */
export function localPictures(device: Store, key: string) {
  const keyOf = (name: unknown) => `${key}.${textOf(name)}`;
  const unusedKey = keyOf("unneeded");
  const current = () => device.read(key) ?? "";
  const read = (name: unknown): string | null =>
    device.read(keyOf(name)) ?? (isPictureData(current()) && nameOf(current()) === name ? current() : null);
  /** Whether only another device has the draft's picture. */
  const isMissing = ({ localPicture }: Fields): boolean => Boolean(localPicture) && read(localPicture) === null;

  /** Stores a picture that isn't the current draft's. Returns whether the device had room. */
  const store = (picture: string): boolean =>
    !isPictureData(picture) || read(nameOf(picture)) !== null || device.write(keyOf(nameOf(picture)), picture);

  /** Whether the picture of a draft that isn't the current one is on this device. */
  const isStored = ({ localPicture }: Fields): boolean => Boolean(localPicture && device.read(keyOf(localPicture)));

  return {
    /** Returns the current draft's picture. One that was missing may have been stored since the draft was opened. */
    currentOf: (draft: Fields): string =>
      isStored(draft) && !isPictureData(current()) ? (read(draft.localPicture) ?? "") : current(),
    isMissing,
    isStored,
    store,
    /** Returns the picture that this device shows for a draft: its data, its address, or empty. */
    pictureOf: (draft: Fields): string =>
      (draft.localPicture ? read(draft.localPicture) : "") || pictureIn({ ...draft, localPicture: "" }),
    /** Returns the draft with this picture. An address doesn't replace a picture that wasn't uploaded yet. */
    withPicture({ localPortrait: _, ...draft }: Fields, picture: string): Fields {
      if (isPictureData(picture)) return { ...draft, localPicture: nameOf(picture) };
      const isDeleted = read(draft.localPicture) === "";
      return draft.localPicture && !isDeleted ? draft : { ...draft, localPicture: undefined, image: picture };
    },
    /** Changes the current draft's picture. The one before stays on the device, since another draft may use it. */
    change(picture: string): boolean {
      const before = current();
      if (before === picture) return true;
      // There may be no room to store a picture twice, even for a moment.
      device.remove(key);
      if (isPictureData(picture)) device.remove(keyOf(nameOf(picture)));
      return store(before) && device.write(key, picture);
    },
    remove: ({ localPicture }: Fields): boolean => !localPicture || device.write(keyOf(localPicture), ""),
    /** Allows a deleted picture to be stored again, if its draft was still open and is now saved once more. */
    restore({ localPicture }: Fields): void {
      if (localPicture && device.read(keyOf(localPicture)) === "") device.remove(keyOf(localPicture));
    },
    /**
     * Removes the pictures that none of these drafts has used for a week. Lists from other devices arrive one by one,
     * so a draft may disappear from one list before it appears in another.
     */
    tidy(drafts: readonly Fields[]): void {
      const since = readJson(device, unusedKey, recordOf);
      const unused = device
        .keys()
        .filter((each) => each.startsWith(keyOf("")) && each !== unusedKey)
        .filter((each) => drafts.every(({ localPicture }) => keyOf(localPicture) !== each))
        .map((each) => [each, Number(since[each] ?? Date.now())] as const);
      const isOld = ([, from]: (typeof unused)[number]) => Date.now() - from > WEEK;
      for (const [each] of unused.filter(isOld)) device.remove(each);
      const others = unused.filter((each) => !isOld(each));
      if (others.length > 0) writeJson(device, unusedKey, Object.fromEntries(others));
      else device.remove(unusedKey);
    },
  };
}
