import { html, type Markup } from "../../kit/html";
import { ICON_LISTS, type IconKey, type IconList } from "./keys";

/**
 * An approved picture as a file and as markup, without a page: the build writes it into the pages' own markup too.
 * Whoever draws on a page takes `icon` from the registry.
 */
export const iconFile = (key: IconKey, large = false): string =>
  `rerozora-icons/${FOLDERS[listOf.get(key) ?? "main"][large ? "large" : "usual"]}${key}.png`;

/** It says nothing aloud. */
export const iconPicture = (key: IconKey, address: string): Markup =>
  html`<img class="sor-approved-icon" data-sor-icon="${key}" src="${address}" alt="" aria-hidden="true"
    draggable="false">`;

export const isIconKey = (key: string): key is IconKey => listOf.has(key);

const FOLDERS: Record<IconList, { usual: string; large: string }> = {
  generated: { usual: "generated/", large: "generated/" },
  main: { usual: "compact/", large: "" },
  batch2: { usual: "batch2/", large: "batch2/" },
  batch3: { usual: "batch3/", large: "batch3/" },
};

const listOf = new Map<string, IconList>(
  (Object.keys(ICON_LISTS) as IconList[]).flatMap((list) => ICON_LISTS[list].map((key) => [key, list] as const)),
);

export const ICON_KEYS = [...listOf.keys()] as IconKey[];
