import { assetAddress, cssAddress, pictureAddress } from "../kit/address";

const APP_PICTURE = /^(?:\.\.\/|rp-chat-v2\/)?assets\/([\w-]+(?:[./][\w-]+)*)$/;

/** A story that plays without the service contains the member's pictures as data URLs. */
const PICTURE_DATA = /^data:image\/(png|jpeg|webp);base64,/;

/** The address of a picture that an RP has stored: an https address, or the name of a file under `assets/`. */
export function storyPicture(value: unknown): string {
  const own = typeof value === "string" ? APP_PICTURE.exec(value)?.[1] : undefined;
  // Older stories name a drawing that has been replaced by a painted scene.
  if (own === "glasshouse.svg") return assetAddress("default-scene.png");
  if (own) return assetAddress(own);
  return typeof value === "string" && PICTURE_DATA.test(value) ? value : pictureAddress(value);
}

export function cssStoryPicture(value: unknown): string {
  const address = storyPicture(value);
  return address ? cssAddress(address) : "none";
}
