import type { Plugin } from "vite";
import { iconFile, iconPicture, isIconKey } from "../src/chrome/icons/picture";
import { rootIn } from "./pages";

/**
 * An empty element of a page's own markup that asks for an icon (`data-sor-icon-key="edit"`) holds the picture when the
 * page arrives; nothing has to be put there later. Stands after `pageFrames`, which tells each page where its root is.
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
