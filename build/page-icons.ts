import type { Plugin } from "vite";
import { iconFile, iconPicture, isIconKey } from "../src/chrome/icons/picture";
import { rootIn } from "./pages";

/**
 * Puts the picture into each empty element that names an icon, such as `data-sor-icon-key="edit"`. So no script has to
 * add it later. This comes after `pageFrames`, which tells each page where the site's root is.
 */
export const pageIcons = (): Plugin => ({
  name: "page-icons",
  transformIndexHtml: {
    order: "pre",
    handler(markup) {
      const root = rootIn(markup);
      return markup.replace(/(<(\w+)\b[^>]*\bdata-sor-icon-key="(\w+)"[^>]*>)\s*(?=<\/\2>)/g, (_, start, __, key) => {
        if (!isIconKey(key)) throw new Error(`There is no icon "${key}".`);
        const file = iconFile(key, start.includes("data-icon-large"));
        return `${start}${iconPicture(key, `${root}assets/${file}`)}`;
      });
    },
  },
});
