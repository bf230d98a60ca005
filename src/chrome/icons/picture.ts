import { html, type Markup } from "../../kit/html";
import { ICON_LISTS, type IconKey, type IconList } from "./keys";

/**
 * The path of an approved icon. This file works without a page, since the build writes icons into the pages' markup.
 * Code that runs on a page uses `icon` from the registry instead.
 */
export const iconFile = (key: IconKey, large = false): string =>
  `rerozora-icons/${FOLDERS[listOf.get(key) ?? "main"][large ? "large" : "usual"]}${key}.png`;

/** Screen readers skip the picture. */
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
