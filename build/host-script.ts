import type { Plugin } from "vite";

/** A host's own script runs before the page's components, and tells them about the installation it belongs to. */
export function hostScript(): Plugin {
  let address = "";
  return {
    name: "host-script",
    configResolved({ env }) {
      address = env.VITE_HOST_SCRIPT ?? "";
    },
    transformIndexHtml: {
      order: "post",
      handler(markup) {
        if (!address) return markup;
        const root = /data-root="([^"]*)"/.exec(markup)?.[1] ?? "./";
        const src = /^https?:/.test(address) ? address : root + address.replace(/^[./]+/, "");
        return markup.replace("<title>", `<script defer src="${src}"></script>\n    <title>`);
      },
    },
  };
}
