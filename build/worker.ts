import { createHash } from "node:crypto";
import { readFileSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import type { Plugin } from "vite";
import type { IconKey } from "../src/chrome/icons/keys";
import { iconFile } from "../src/chrome/icons/picture";
import { logoOf } from "./early-links";

const PAGES = ["home.html", "library.html", "offline.html"];
/** The icons that the header, the tabs and the sidebar show on every page. */
const FRAME: readonly IconKey[] = [
  ...(["home", "library", "create", "my_rps", "profile", "my_drafts", "favourites"] as const),
  ...(["notifications", "settings", "support", "search", "three_dots_menu"] as const),
];
const PICTURES = [
  "assets/web-icons/icon-192.png",
  // The cross is on every dialog, and the arrow on every Back button.
  "assets/close-x-cutout.png",
  "assets/back-arrow-cutout.png",
  "assets/castle-header-small.webp",
  "assets/castle-header.webp",
  ...FRAME.map((key) => `assets/${iconFile(key)}`),
];

/**
 * Writes the service worker of a built site. It lists the pages that open without a connection, and the files that they
 * need. The names of these files change with each build, and so does the worker's release.
 */
export function serviceWorker(): Plugin {
  let site = "";
  let logo = "";
  return {
    name: "service-worker",
    apply: "build",
    configResolved({ build, env }) {
      site = build.outDir;
      logo = logoOf(env);
    },
    writeBundle() {
      const pages = PAGES.map((name) => readFileSync(join(site, name), "utf8"));
      const linked = pages.flatMap((page) =>
        [...page.matchAll(/(?:src|href)="\.\/(code\/[^"]+)"/g)].map(([, file = ""]) => file),
      );
      const shell = [...new Set([...PAGES, logo, ...PICTURES, ...linked])];
      const source = readFileSync(join(import.meta.dirname, "../src/web/worker.js"), "utf8");
      // With a new release, the files that an older worker has cached are dropped.
      const release = createHash("sha256")
        .update([source, ...pages].join())
        .digest("hex")
        .slice(0, 12);
      const constants = Object.entries({ RELEASE: release, SHELL: shell });
      const start = constants.map(([name, value]) => `const ${name} = ${JSON.stringify(value)};\n`).join("");
      writeFileSync(join(site, "sw.js"), start + source);
    },
  };
}
