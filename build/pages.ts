import { readdirSync } from "node:fs";
import { join, relative, sep } from "node:path";
import type { Plugin } from "vite";
import { headerMarkup } from "../src/chrome/header/markup";
import { tabs } from "../src/chrome/navigation/tabs";
import { earlyLinks, logoOf } from "./early-links";

/** The HTML files of all pages in `folder`. Its subfolders are also folders in the pages' addresses. */
export function pageFiles(folder: string): string[] {
  return readdirSync(folder, { recursive: true, encoding: "utf8" })
    .filter((name) => name.endsWith(".html"))
    .map((name) => join(folder, name));
}

/**
 * Adds what the pages share to each of them, so that a page's own file has only its own content. This is the beginning
 * of the head, the header at the top of `<main class="app">`, and the tabs in an empty `<nav class="bottom-nav">`. A
 * standard page starts hidden and is shown when it is complete, or after three seconds. A page with `<html data-plain>`
 * is shown at once, without header and tabs. A page with `<html data-night>` keeps its colours in every theme, because
 * it has a castle by night in the background.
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
        // On the pages for creators, the search looks for stories.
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

/** The relative path from a page to the site's root, which `pageFrames` has written into the page. */
export const rootIn = (markup: string): string => /data-root="([^"]*)"/.exec(markup)?.[1] ?? "./";

/**
 * On the pages where a first visit begins, only the logo is visible until the page is ready. This doesn't apply to wide
 * windows, where the sidebar replaces the logo, or to pages that show it smaller.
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

/**
 * With `resizes-content`, a phone's keyboard makes the page smaller, so that dialogs and bars at the bottom stay above
 * it.
 */
const commonHead = (root: string): string =>
  `<meta name="viewport"
      content="width=device-width, initial-scale=1, viewport-fit=cover, interactive-widget=resizes-content">
    <meta name="theme-color" content="#140d1d">
    <link rel="icon" type="image/png" href="${root}assets/web-icons/icon-192.png">
    <link rel="manifest" href="${root}manifest.webmanifest">
    <link rel="apple-touch-icon" href="${root}assets/web-icons/apple-touch-icon.png">`;
