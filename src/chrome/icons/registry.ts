import { assetAddress } from "../../kit/address";
import { elementOf, html, type Markup } from "../../kit/html";
import { publish } from "../../kit/publish";
import { glaze } from "./glaze";
import "./icons.css";
import type { IconKey } from "./keys";
import { ICON_KEYS, iconFile, iconPicture, isIconKey } from "./picture";

/** The approved icons for hosts. An unknown key returns null, and the host keeps its own drawing. */
export interface Icons {
  /** Each key with the address of its large (or only) picture. */
  registry: Readonly<Record<IconKey, string>>;
  image(key: string, large?: boolean): HTMLImageElement | null;
  src(key: string, large?: boolean): string | null;
}

declare global {
  interface Window {
    RerozoraIcons?: Icons;
  }
}

/** Publishes the approved icons, and adds the filter for a host's own pictures. */
export function iconRegistry(): void {
  if (publish("RerozoraIcons", { registry: registry(), image, src })) document.body.append(elementOf(glaze));
}

/**
 * An approved icon in markup: `` html`<button>${icon("edit")} Edit</button>` ``. In a page's own HTML file, an empty
 * element with `data-sor-icon-key="edit"` does the same.
 */
export const icon = (key: IconKey, large = false): Markup => iconPicture(key, assetAddress(iconFile(key, large)));

/** The arrow of a row that leads on. In an HTML file, use an element of this class with the key `forward`. */
export const rowArrow = (): Markup => html`<span class="leads-on" aria-hidden="true">${icon("forward")}</span>`;

export const image = (key: string, large = false): HTMLImageElement | null =>
  isIconKey(key) ? elementOf<HTMLImageElement>(icon(key, large)) : null;

export const src = (key: string, large = false): string | null =>
  isIconKey(key) ? assetAddress(iconFile(key, large)) : null;

/** Every page needs these two hundred addresses, so the part that they share is worked out only once. */
function registry(): Icons["registry"] {
  const folder = assetAddress("");
  const addresses = ICON_KEYS.map((key) => [key, folder + iconFile(key, true)]);
  return Object.freeze(Object.fromEntries(addresses)) as Icons["registry"];
}
