import { existsSync } from "node:fs";
import { join } from "node:path";
import type { Connect, Plugin } from "vite";

/** Shows the 404 page for a missing page. Otherwise the server would show another page at that address. */
export function missingPages(folder: string): Plugin {
  const redirect: Connect.NextHandleFunction = (request, response, next) => {
    const path = (request.url ?? "/").split(/[?#]/)[0] ?? "/";
    if (!path.endsWith(".html") || existsSync(join(folder, path))) return next();
    response.writeHead(302, { Location: "/404.html" }).end();
  };
  return {
    name: "missing-pages",
    configureServer: ({ middlewares }) => void middlewares.use(redirect),
    configurePreviewServer: ({ middlewares }) => void middlewares.use(redirect),
  };
}
