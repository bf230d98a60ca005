import { assetAddress } from "../../kit/address";
import { elementOf, html, type Markup } from "../../kit/html";
import { publish } from "../../kit/publish";
import { glaze } from "./glaze";
import "./icons.css";
import type { IconKey } from "./keys";
import { ICON_KEYS, iconFile, iconPicture, isIconKey } from "./picture";

/** Pictures by key. A key outside the set gives null, and the caller keeps its own drawing. */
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

/** Publishes the approved pictures, and the glaze for those that a host brings along. */
export function iconRegistry(): void {
  if (publish("RerozoraIcons", { registry: registry(), image, src })) document.body.append(elementOf(glaze));
}

/**
 * An approved picture in markup: `` html`<button>${icon("edit")} Edit</button>` ``. Whatever the app draws carries its
 * icon like this from the start; in a page's own markup `data-sor-icon-key="edit"` on an empty element does the same.
 */
export const icon = (key: IconKey, large = false): Markup => iconPicture(key, assetAddress(iconFile(key, large)));

/**
 * The arrow at the end of a row that leads on; in a page's own markup an element of this class with the key `forward`.
 */
export const leadsOn = (): Markup => html`<span class="leads-on" aria-hidden="true">${icon("forward")}</span>`;

export const image = (key: string, large = false): HTMLImageElement | null =>
  isIconKey(key) ? elementOf<HTMLImageElement>(icon(key, large)) : null;

export const src = (key: string, large = false): string | null =>
  isIconKey(key) ? assetAddress(iconFile(key, large)) : null;

/** Two hundred addresses on every page: their common beginning is worked out once. */
function registry(): Icons["registry"] {
  const folder = assetAddress("");
  const addresses = ICON_KEYS.map((key) => [key, folder + iconFile(key, true)]);
  return Object.freeze(Object.fromEntries(addresses)) as Icons["registry"];
}
