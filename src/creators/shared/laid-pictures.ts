import { isMadeOf } from "../../backend/cloud-sync/versions";
import { writtenAt } from "../../backend/cloud-sync/words";
import { type Fields, recordOf, textOf } from "../../kit/read";
import { readJson, type Store, writeJson } from "../../kit/storage";

/**
 * A picture that was never uploaded, of a draft that isn't being written. Drafts follow their member to other devices and
 * leave such pictures behind, so each one lies on the device under the moment of the version that it was chosen for. It
 * belongs to whatever was made of that version since.
 */
export interface LaidPicture {
  /** The version, by its moment. */
  updated: string;
  picture: string;
  /** The address that it replaces. */
  before: string;
}

/** The address of a version's picture. Older drafts have the picture itself among their words. */
export const imageOf = ({ image, localPortrait }: Fields): string => textOf(image) || textOf(localPortrait);

export function laidPictures(device: Store, place: string) {
  const keyOf = (at: string) => `${place}.${at}`;
  const all = (): LaidPicture[] =>
    device
      .keys()
      .filter((key) => key.startsWith(keyOf("")))
      .map((key) => {
        const { picture, before } = readJson(device, key, recordOf);
        return { updated: key.slice(keyOf("").length), picture: textOf(picture), before: textOf(before) };
      });
  const remove = ({ updated }: LaidPicture) => device.remove(keyOf(updated));
  const isOf = (version: Fields) => (laid: LaidPicture) => isMadeOf(version, laid) && laid.before === imageOf(version);
  return {
    all,
    remove,
    /** The last one that was chosen; undefined also where the version has got an address since. */
    of: (version: Fields): LaidPicture | undefined =>
      all()
        .filter(isOf(version))
        .sort((one, other) => (one.updated < other.updated ? 1 : -1))[0],
    lay: (version: Fields, picture: string): boolean =>
      writeJson(device, keyOf(writtenAt(version)), { picture, before: imageOf(version) }),
    /** Its member has seen these, and has chosen another one since. The `others` may still have them. */
    forget(version: Fields, others: readonly Fields[]): void {
      const gone = all().filter(isOf(version));
      for (const laid of gone) if (!others.some((each) => isMadeOf(each, laid))) remove(laid);
    },
  };
}
