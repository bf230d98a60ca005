import { assetAddress } from "../../kit/address";
import { elementOf, html, type Markup } from "../../kit/html";
import { publish } from "../../kit/publish";
import { glaze } from "./glaze";
import "./icons.css";
import { ICON_LISTS, type IconKey, type IconList } from "./keys";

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

/** Publishes the approved pictures and the glaze that tints them. */
export function iconRegistry(): void {
  if (publish("RerozoraIcons", { registry: registry(), image, src })) document.body.append(elementOf(glaze));
}

/** An approved picture in markup: `` html`<button>${icon("edit")} Edit</button>` ``. It says nothing aloud. */
export function icon(key: IconKey, large = false): Markup {
  return html`<img class="sor-approved-icon" data-sor-icon="${key}" src="${src(key, large)}" alt="" aria-hidden="true" draggable="false">`;
}

export function image(key: string, large = false): HTMLImageElement | null {
  return isIconKey(key) ? elementOf<HTMLImageElement>(icon(key, large)) : null;
}

export function src(key: string, large = false): string | null {
  const list = listOf.get(key);
  return list ? assetAddress(`rerozora-icons/${FOLDERS[list][large ? "large" : "usual"]}${key}.png`) : null;
}

const isIconKey = (key: string): key is IconKey => listOf.has(key);

const FOLDERS: Record<IconList, { usual: string; large: string }> = {
  generated: { usual: "generated/", large: "generated/" },
  main: { usual: "compact/", large: "" },
  batch2: { usual: "batch2/", large: "batch2/" },
  batch3: { usual: "batch3/", large: "batch3/" },
};

const listOf = new Map<string, IconList>(
  (Object.keys(ICON_LISTS) as IconList[]).flatMap((list) => ICON_LISTS[list].map((key) => [key, list] as const)),
);

/** Two hundred addresses on every page: their common beginning is worked out once. */
function registry(): Icons["registry"] {
  const folder = assetAddress("rerozora-icons/");
  const addresses = [...listOf].map(([key, list]) => [key, `${folder}${FOLDERS[list].large}${key}.png`]);
  return Object.freeze(Object.fromEntries(addresses)) as Icons["registry"];
}
