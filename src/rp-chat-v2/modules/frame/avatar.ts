import "./avatar.css";
import { storyPicture } from "../../../chat-ui/story-picture";
import { readAddress } from "../../../kit/address";
import { html, type Markup } from "../../../kit/html";

/** A person's picture, or the first letter of their name. */
export function avatar(name: string, picture: string, className = ""): Markup {
  const classes = `module-face ${className}`.trim();
  // The key gives each picture an element of its own. Otherwise the last face would stay until the new one has loaded.
  if (picture)
    return html`<img class="${classes}" data-key="${picture.slice(-80)}" src="${picture}" alt="${name}" loading="lazy"
      decoding="async">`;
  return html`<span class="${classes}" role="img" aria-label="${name}">
    <span>${[...name.trim()][0]?.toUpperCase() ?? "?"}</span>
  </span>`;
}

/** The address of a picture, or an empty text if it can't be shown. A bare file name is looked up in `folder`. */
export function portraitAddress(value: string, folder: string): string {
  const picture = value.trim();
  const stored = storyPicture(picture);
  if (stored || /^(?:data:image\/|blob:)/.test(picture)) return stored || picture;
  const isInFolder = /^(?:\.\.?\/|\/assets\/)/.test(picture) || /^[\w-]+\.(?:webp|png|jpe?g|avif|gif)$/.test(picture);
  return (isInFolder && readAddress(picture, folder)?.href) || "";
}
