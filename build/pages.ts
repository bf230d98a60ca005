import { readdirSync } from "node:fs";
import { join, relative, sep } from "node:path";
import type { Plugin } from "vite";
import { headerMarkup } from "../src/chrome/header/markup";
import { tabs } from "../src/chrome/navigation/tabs";
import { earlyLinks, logoOf } from "./early-links";

/** Every page's markup below `folder`; a folder in it is a folder in the address. */
export function pageFiles(folder: string): string[] {
  return readdirSync(folder, { recursive: true, encoding: "utf8" })
    .filter((name) => name.endsWith(".html"))
    .map((name) => join(folder, name));
}

/**
 * What the pages share is written into each, so that its own file holds only what is its own: the beginning of the
 * head, the header on top of `<main class="app">`, the tabs in an empty `<nav class="bottom-nav">`. A standard page
 * starts hidden and is shown when it is fully dressed, or after three seconds. `<html data-plain>` shows at once, and
 * bare. What stands before the castle by night keeps its colours in every theme: `<html data-night>`.
 */
export function pageFrames(folder: string): Plugin {
  let settings: Record<string, unknown> = {};
  return {
    name: "page-frames",
    configResolved({ env }) {
      settings = env;
    },
    transformIndexHtml: {
      order: "pre",
      handler(markup, { filename }) {
        const address = relative(folder, filename).split(sep).join("/");
        const root = "../".repeat(address.split("/").length - 1) || "./";
        // Whoever creates looks for stories like theirs.
        const search = address.startsWith("creators/") ? "library.html?search=1" : undefined;
        const isPlain = markup.includes('<html lang="en" data-plain');
        const theme = /<html[^>]* data-night/.test(markup) ? "" : THEME_FIRST;
        const head = [
          INITIAL_PAINT,
          theme,
          isPlain ? "" : START_HIDDEN,
          commonHead(root),
          earlyLinks(root, markup, settings),
        ];
        const page = markup
          .replace("<html", `<html data-root="${root}"`)
          .replace("<head>", `<head>\n    <meta charset="utf-8">\n    ${head.join("")}`);
        if (isPlain) return page;
        return page
          .replace(
            /<main class="app\b[^>]*>/,
            (main) => `${main}\n      ${headerMarkup(root, logoOf(settings), search)}`,
          )
          .replace(
            /<nav class="bottom-nav">(?=<)/,
            `<nav class="bottom-nav" aria-label="Main navigation">${tabs(address.replace(/\.html$/, ""), root)}`,
          );
      },
    },
  };
}

/** The way from a page to the site's root, as its frame has noted it. */
export const rootIn = (markup: string): string => /data-root="([^"]*)"/.exec(markup)?.[1] ?? "./";

/**
 * Where a first visit begins, the logo alone says that the page is coming. Not in a wide window, where it gives way to
 * the sidebar, nor on pages whose own screens make it smaller.
 */
const INITIAL_PAINT = `<style id="sor-initial-paint">
      html { background: #140d1d; color: #f5effc; color-scheme: dark; }
      html[data-app-theme=dark] { background: #08050c; }
      html[data-app-theme=light] { background: #f2e9fa; color: #2b1538; color-scheme: light; }
      html.sor-starting body, html.sor-starting body * { visibility: hidden !important; }
      @media (width < 1024px) {
        html.sor-starting :is(.home-page, .library-page) .official-brand-image { visibility: visible !important; }
      }
    </style>`;

const THEME_FIRST = `<script>
      try {
        var theme = /"theme":"(\\w+)"/.exec(localStorage.getItem("rerozora-app-preferences"));
        if (theme) document.documentElement.dataset.appTheme = theme[1];
      } catch (refused) {}
    </script>`;

const START_HIDDEN = `<script>
      document.documentElement.classList.add("sor-starting");
      window.__sorStartupFallback = setTimeout(function () {
        document.documentElement.classList.remove("sor-starting");
      }, 3000);
    </script>`;

/** A phone's keyboard makes the window smaller, so that dialogs and what stands at the foot keep above it. */
const commonHead = (root: string): string =>
  `<meta name="viewport"
      content="width=device-width, initial-scale=1, viewport-fit=cover, interactive-widget=resizes-content">
    <meta name="theme-color" content="#140d1d">
    <link rel="icon" type="image/png" href="${root}assets/web-icons/icon-192.png">
    <link rel="manifest" href="${root}manifest.webmanifest">
    <link rel="apple-touch-icon" href="${root}assets/web-icons/apple-touch-icon.png">`;
