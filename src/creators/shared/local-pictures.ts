import { fingerprint } from "../../backend/cloud-sync/fingerprint";
import { isPictureData } from "../../kit/address";
import { type Fields, recordOf, textOf } from "../../kit/read";
import { readJson, type Store, writeJson } from "../../kit/storage";

/*
 * A picture that wasn't uploaded yet is on one device only. Its draft names it in `localPicture` and takes that name
 * along to other devices, which show the draft's `image` meanwhile: the last picture that has an address.
 */

/** What tells whether two drafts have the same picture. Older drafts have the picture itself among their words. */
export const pictureIn = ({ localPicture, image, localPortrait }: Fields): string =>
  textOf(localPicture) || textOf(image) || textOf(localPortrait);

/** The note of a picture in its draft. */
export const noteOf = (picture: string): Fields =>
  isPictureData(picture) ? { localPicture: nameOf(picture) } : { localPicture: undefined, image: picture };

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
  return {
    onDesk,
    /** The picture that a draft shows on this device: its data, its address, or empty. */
    of: (draft: Fields): string =>
      (draft.localPicture ? read(draft.localPicture) : "") || pictureIn({ ...draft, localPicture: "" }),
    /** Whether only another device has it. */
    isElsewhere: ({ localPicture }: Fields): boolean => Boolean(localPicture) && read(localPicture) === null,
    isAside: ({ localPicture }: Fields): boolean => Boolean(localPicture && device.read(placeOf(localPicture))),
    lay: (picture: string): boolean =>
      !isPictureData(picture) || read(nameOf(picture)) !== null || device.write(placeOf(nameOf(picture)), picture),
    /** Gives another picture to the draft that is being written. The one before stays, unless it is thrown away. */
    put(picture: string): boolean {
      const before = onDesk();
      if (before === picture) return true;
      const home = placeOf(nameOf(before));
      device.remove(place);
      if (isPictureData(picture)) device.remove(placeOf(nameOf(picture)));
      const isLaid = !isPictureData(before) || device.read(home) !== null || device.write(home, before);
      return isLaid && device.write(place, picture);
    },
    throwAway: ({ localPicture }: Fields): boolean => !localPicture || device.write(placeOf(localPicture), ""),
    /** A draft needs its picture that was thrown away while it was still open. */
    bringBack({ localPicture }: Fields): void {
      if (localPicture && device.read(placeOf(localPicture)) === "") device.remove(placeOf(localPicture));
    },
    /**
     * Removes the pictures that no draft has named for a week. Lists from other devices arrive one by one, so a draft may
     * be gone from one before it appears in another.
     */
    tidy(drafts: readonly Fields[]): void {
      const since = readJson(device, unneededKey, recordOf);
      const unneeded = device
        .keys()
        .filter((key) => key.startsWith(placeOf("")) && key !== unneededKey)
        .filter((key) => drafts.every(({ localPicture }) => placeOf(localPicture) !== key))
        .map((key) => [key, since[key] ?? Date.now()] as const);
      const isOld = ([, from]: readonly [string, unknown]) => Date.now() - Number(from) > WEEK;
      for (const [key] of unneeded.filter(isOld)) device.remove(key);
      const waiting = unneeded.filter((each) => !isOld(each));
      if (waiting.length > 0) writeJson(device, unneededKey, Object.fromEntries(waiting));
      else device.remove(unneededKey);
    },
  };
}
