import { fingerprint } from "../../backend/cloud-sync/fingerprint";
import { isPictureData } from "../../kit/address";
import { type Fields, recordOf, textOf } from "../../kit/read";
import { readJson, type Store, writeJson } from "../../kit/storage";

/*
 * A picture that wasn't uploaded yet is on one device only. Its draft names it in `localPicture` and takes that name
 * along to other devices. These go on showing the draft's `image`, the last picture that has an address.
 */

/** The picture that a draft names, to compare it with another draft's. Some have the picture itself among their words. */
export const pictureIn = ({ localPicture, image, localPortrait }: Fields): string =>
  textOf(localPicture) || textOf(image) || textOf(localPortrait);

const nameOf = (picture: string): string => fingerprint(picture).replace(":", "-");

const WEEK = 7 * 86_400_000;

/**
 * The pictures of one creator. The draft that is being written has its own under `place`, the others lie beside it. An
 * empty text stands for one that was thrown away here.
 */
export function localPictures(device: Store, place: string) {
  const placeOf = (name: unknown) => `${place}.${textOf(name)}`;
  const unneededKey = placeOf("unneeded");
  const onDesk = () => device.read(place) ?? "";
  const read = (name: unknown): string | null =>
    device.read(placeOf(name)) ?? (isPictureData(onDesk()) && nameOf(onDesk()) === name ? onDesk() : null);
  /** Whether only another device has the draft's picture. */
  const isElsewhere = ({ localPicture }: Fields): boolean => Boolean(localPicture) && read(localPicture) === null;

  /** Puts a picture beside the one on the desk, unless it is here or was thrown away. */
  const lay = (picture: string): boolean =>
    !isPictureData(picture) || read(nameOf(picture)) !== null || device.write(placeOf(nameOf(picture)), picture);

  return {
    onDesk,
    isElsewhere,
    /** The picture that a draft shows on this device: its data, its address, or empty. */
    of: (draft: Fields): string =>
      (draft.localPicture ? read(draft.localPicture) : "") || pictureIn({ ...draft, localPicture: "" }),
    /** The draft with a note of the picture that it shows. */
    noted({ localPortrait: _, ...draft }: Fields, picture: string): Fields {
      if (isPictureData(picture)) return { ...draft, localPicture: nameOf(picture) };
      return isElsewhere(draft) ? draft : { ...draft, localPicture: undefined, image: picture };
    },
    /** Gives another picture to the draft that is being written. The one before stays, unless it was thrown away. */
    put(picture: string): boolean {
      const before = onDesk();
      if (before === picture) return true;
      device.remove(place);
      if (isPictureData(picture)) device.remove(placeOf(nameOf(picture)));
      return lay(before) && device.write(place, picture);
    },
    lay,
    /** Whether the draft's picture lies beside the one on the desk. */
    isAside: ({ localPicture }: Fields): boolean => Boolean(localPicture && device.read(placeOf(localPicture))),
    throwAway: ({ localPicture }: Fields): boolean => !localPicture || device.write(placeOf(localPicture), ""),
    /** For a draft that was still open when its picture was thrown away, and was written on. */
    bringBack({ localPicture }: Fields): void {
      if (localPicture && device.read(placeOf(localPicture)) === "") device.remove(placeOf(localPicture));
    },
    /**
     * Removes the pictures that none of these drafts has named for a week. Lists from other devices arrive one by one,
     * so a draft may be gone from one before it appears in another.
     */
    tidy(drafts: readonly Fields[]): void {
      const since = readJson(device, unneededKey, recordOf);
      const unneeded = device
        .keys()
        .filter((key) => key.startsWith(placeOf("")) && key !== unneededKey)
        .filter((key) => drafts.every(({ localPicture }) => placeOf(localPicture) !== key))
        .map((key) => [key, Number(since[key] ?? Date.now())] as const);
      const isOld = ([, from]: (typeof unneeded)[number]) => Date.now() - from > WEEK;
      for (const [key] of unneeded.filter(isOld)) device.remove(key);
      const others = unneeded.filter((each) => !isOld(each));
      if (others.length > 0) writeJson(device, unneededKey, Object.fromEntries(others));
      else device.remove(unneededKey);
    },
  };
}
