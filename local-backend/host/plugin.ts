/*
 * Puts a script tag into the served pages and answers the request for that script with
 * `host/connect.js`. Vite's development server adds the tag through `transformIndexHtml`. The
 * preview server serves finished files, so `answerPages` reads each page from the output folder
 * and adds the tag on the way out.
 */
import { existsSync, readFileSync } from "node:fs";
import { join, resolve, sep } from "node:path";
import type { Connect, Plugin } from "vite";
import { projectFile } from "../project";

const ADDRESS = "/__host.js";
const TAG = `<script defer src="${ADDRESS}"></script>`;

/**
 * Only the first `<title>` is replaced, and markup without one stays as it is.
 */
const withHost = (markup: string): string => markup.replace("<title>", `${TAG}\n    <title>`);

/** Adds a social host to the pages of the development and preview servers. The built files don't contain it. */
export function developmentHost(): Plugin {
  return {
    name: "development-host",
    apply: "serve",
    transformIndexHtml: { order: "post", handler: withHost },
    // `use` returns the middleware app, itself a function, and Vite would call a function returned
    // from this hook later. `void` prevents that.
    configureServer: ({ middlewares }) => void middlewares.use(answerScript),
    configurePreviewServer({ middlewares, config }) {
      middlewares.use(answerScript);
      middlewares.use(answerPages(resolve(config.root, config.build.outDir)));
    },
  };
}

const answerScript: Connect.NextHandleFunction = (request, response, next) => {
  if (request.url?.split("?")[0] !== ADDRESS) return next();
  response
    .writeHead(200, { "Content-Type": "text/javascript", "Cache-Control": "no-cache" })
    .end(readFileSync(projectFile("host/connect.js")));
};

const answerPages =
  (site: string): Connect.NextHandleFunction =>
  (request, response, next) => {
    const path = decodeURI((request.url ?? "/").split(/[?#]/)[0] ?? "/");
    const file = join(site, path.endsWith("/") ? `${path}index.html` : path);
    // The separator matters: with `/work/dist` as the site, `/work/dist-old/a.html` doesn't count
    // as inside it. Whatever isn't an existing page goes on to the next handler.
    if (!file.endsWith(".html") || !file.startsWith(site + sep) || !existsSync(file)) return next();
    response
      .writeHead(200, { "Content-Type": "text/html; charset=utf-8", "Cache-Control": "no-cache" })
      .end(withHost(readFileSync(file, "utf8")));
  };
