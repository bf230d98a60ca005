import { readdirSync } from "node:fs";
import { join, relative, sep } from "node:path";
import type { Plugin } from "vite";
import { earlyLinks } from "./early-links";

/** Every page's markup below `folder`; a folder in it is a folder in the address. */
export function pageFiles(folder: string): string[] {
  return readdirSync(folder, { recursive: true, encoding: "utf8" })
    .filter((name) => name.endsWith(".html"))
    .map((name) => join(folder, name));
}

/**
 * What every page's head begins with, so that a page's own file holds only what is its own. A standard page starts
 * hidden and is shown when it is fully dressed, or after three seconds; `<html data-plain>` shows at once.
 */
export function pageHeads(folder: string): Plugin {
  let settings: Record<string, unknown> = {};
  return {
    name: "page-heads",
    configResolved({ env }) {
      settings = env;
    },
    transformIndexHtml: {
      order: "pre",
      handler(markup, { filename }) {
        const depth = relative(folder, filename).split(sep).length - 1;
        const root = "../".repeat(depth) || "./";
        const guard = markup.includes('<html lang="en" data-plain') ? INITIAL_PAINT : INITIAL_PAINT + START_HIDDEN;
        const head = `${guard}\n    ${commonHead(root)}${earlyLinks(root, markup, settings)}`;
        return markup
          .replace("<html", `<html data-root="${root}"`)
          .replace("<head>", `<head>\n    <meta charset="utf-8">\n    ${head}`);
      },
    },
  };
}

const INITIAL_PAINT =
  '<style id="sor-initial-paint">html{background:#140d1d;color:#f5effc;color-scheme:dark}html[data-app-theme=light]{background:#f2e9fa;color:#2b1538;color-scheme:light}html.sor-starting body{visibility:hidden!important}</style>';

const START_HIDDEN = `<script>
      document.documentElement.classList.add("sor-starting");
      try {
        var theme = /"theme":"(\\w+)"/.exec(localStorage.getItem("rerozora-app-preferences"));
        if (theme) document.documentElement.dataset.appTheme = theme[1];
      } catch (refused) {}
      window.__sorStartupFallback = setTimeout(function () {
        document.documentElement.classList.remove("sor-starting");
      }, 3000);
    </script>`;

const commonHead = (
  root: string,
) => `<meta name="viewport" content="width=device-width, initial-scale=1, viewport-fit=cover">
    <meta name="theme-color" content="#140d1d">
    <link rel="icon" type="image/png" href="${root}assets/web-icons/icon-192.png">
    <link rel="apple-touch-icon" href="${root}assets/web-icons/apple-touch-icon.png">`;
