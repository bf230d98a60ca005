import type { IncomingMessage, ServerResponse } from "node:http";
import { resolve } from "node:path";
import type { Plugin } from "vite";
import { type Backend, openBackend } from "./backend";

const SERVED = /^\/(auth|functions|rest|storage|realtime)\/v1\/|^\/__local\//;
const PAGE = /(\/[^./]*|\.html)$/;

/** Markup runs no script of its own, and only the one drawing function may turn text into markup. */
const PAGE_POLICY = "require-trusted-types-for 'script'; trusted-types rerozora";

/** Serves the pages and a small backend from one address, in development and in the built preview. */
export function localBackend(): Plugin {
  return {
    name: "local-backend",
    configureServer: (server) => void server.middlewares.use(middleware(server.httpServer)),
    configurePreviewServer: (server) => void server.middlewares.use(middleware(server.httpServer)),
  };
}

type HttpServer = { once(event: "listening", run: () => void): unknown } | null;

function middleware(server: HttpServer) {
  let opening: Promise<Backend> | null = null;
  const open = () => {
    opening ??= reopen();
    return opening;
  };
  /* Pages are served while the data is still being opened; the first call waits for it. */
  server?.once("listening", () => void open().catch(() => {}));

  return (request: IncomingMessage, response: ServerResponse, next: () => void) => {
    const path = (request.url ?? "/").split("?")[0] ?? "/";
    if (!SERVED.test(path)) {
      if (PAGE.test(path)) response.setHeader("Content-Security-Policy", PAGE_POLICY);
      return next();
    }
    open()
      .then((backend) => backend.answer(request, response))
      .catch((problem) => {
        console.error("The local backend could not start.", problem);
        response.writeHead(503).end();
      });
  };
}

/**
 * A changed configuration starts a new server inside the same process while the old one still has the data
 * open. The process remembers what is open, so that the new one can close it first.
 */
async function reopen(): Promise<Backend> {
  const process_ = globalThis as { localBackend?: Promise<Backend> };
  const earlier = process_.localBackend;
  const current = (async () => {
    await earlier?.then((backend) => backend.close()).catch(() => {});
    return openBackend({
      data:
        process.env.LOCAL_BACKEND_DATA === "memory"
          ? "memory"
          : resolve(process.env.LOCAL_BACKEND_DATA ?? ".local-backend"),
      forTests: process.env.LOCAL_BACKEND_TESTS === "1",
    });
  })();
  process_.localBackend = current;
  return current;
}
