import type { Plugin } from "vite";

const SHARED = /[\\/]src[\\/]page[\\/]look\.css$/;

/**
 * Puts the style sheet that all pages share first on each built page. Without this, the order of the style sheets
 * depends on how the bundler has split its files.
 */
export function sharedStylesFirst(): Plugin {
  return {
    name: "shared-styles-first",
    apply: "build",
    transformIndexHtml: {
      order: "post",
      handler(markup, { bundle = {} }) {
        const chunks = Object.values(bundle).filter((file) => file.type === "chunk");
        const [sheet] =
          chunks.find(({ moduleIds }) => moduleIds.some((id) => SHARED.test(id)))?.viteMetadata?.importedCss ?? [];
        if (!sheet) throw new Error("The style sheet that all pages share wasn't found.");
        const others = /((?:\s*<link rel="stylesheet"[^>]*>)+)/.source;
        return markup.replace(new RegExp(`${others}(\\s*<link rel="stylesheet"[^>]*/${sheet}">)`), "$2$1");
      },
    },
  };
}
