import type { Plugin } from "vite";

const SHARED = /[\\/]src[\\/]page[\\/]look\.css$/;

/**
 * A built page names its style sheets in an order that follows from how the bundler has cut its files. The one that
 * begins with what all pages share comes first, however that was.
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
        if (!sheet) throw new Error("No file has the styles that all pages share.");
        const others = /((?:\s*<link rel="stylesheet"[^>]*>)+)/.source;
        return markup.replace(new RegExp(`${others}(\\s*<link rel="stylesheet"[^>]*/${sheet}">)`), "$2$1");
      },
    },
  };
}
