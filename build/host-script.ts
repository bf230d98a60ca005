import type { Plugin } from "vite";
import { rootIn } from "./pages";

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
        const root = rootIn(markup);
        const src = /^https?:/.test(address) ? address : root + address.replace(/^[./]+/, "");
        return markup.replace("<title>", `<script defer src="${src}"></script>\n    <title>`);
      },
    },
  };
}
