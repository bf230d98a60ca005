import { assetAddress, cssAddress, pictureAddress } from "../kit/address";

const APP_PICTURE = /^(?:\.\.\/|rp-chat-v2\/)?assets\/([\w-]+(?:[./][\w-]+)*)$/;

/** A story without a service holds the member's own pictures as they are. */
const PICTURE_DATA = /^data:image\/(png|jpeg|webp);base64,/;

/** A picture as an RP stores it: an https address, or one of the app's own by its name under `assets/`. */
export function storyPicture(value: unknown): string {
  const own = typeof value === "string" ? APP_PICTURE.exec(value)?.[1] : undefined;
  // A painted scene has taken the place of the drawing that older stories name.
  if (own === "glasshouse.svg") return assetAddress("default-scene.png");
  if (own) return assetAddress(own);
  return typeof value === "string" && PICTURE_DATA.test(value) ? value : pictureAddress(value);
}

export function cssStoryPicture(value: unknown): string {
  const address = storyPicture(value);
  return address ? cssAddress(address) : "none";
}
