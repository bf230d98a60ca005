import { existsSync } from "node:fs";
import { join } from "node:path";
import type { Plugin } from "vite";
import { rootIn } from "./pages";

/**
 * Adds the host's own script to each page. It runs before the page's components and tells them about the installation.
 */
export function hostScript(): Plugin {
  let address = "";
  return {
    name: "host-script",
    configResolved({ env, publicDir, logger }) {
      address = (env.VITE_HOST_SCRIPT ?? "").replace(/^[./]+/, "");
      if (!address || isElsewhere(address) || existsSync(join(publicDir, address))) return;
      logger.warn(`public/${address} is missing: pages can't load VITE_HOST_SCRIPT unless the web server adds it.`);
    },
    transformIndexHtml: {
      order: "post",
      handler(markup) {
        if (!address) return markup;
        const root = rootIn(markup);
        const src = isElsewhere(address) ? address : root + address;
        return markup.replace("<title>", `<script defer src="${src}"></script>\n    <title>`);
      },
    },
  };
}

const isElsewhere = (address: string): boolean => /^https?:/.test(address);
