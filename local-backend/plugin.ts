import type { IncomingMessage, ServerResponse } from "node:http";
import { resolve } from "node:path";
import type { Duplex } from "node:stream";
import { type Plugin, runnerImport } from "vite";
import type { Backend } from "./backend";

const SERVED = /^\/(auth|functions|rest|storage|realtime)\/v1\/|^\/__local\//;
const PAGE = /(\/[^./]*|\.html)$/;
const CODE = resolve("local-backend");

/** Only the kit's drawing function may turn text into markup. The browser refuses it everywhere else. */
const PAGE_POLICY = "require-trusted-types-for 'script'; trusted-types rerozora";

interface HttpServer {
  once(event: "listening", run: () => void): unknown;
  on(event: "upgrade", run: (request: IncomingMessage, socket: Duplex, head: Buffer) => void): unknown;
}

/** Serves the pages and a small backend from one address, in development and in the built preview. */
export function localBackend(): Plugin {
  return {
    name: "local-backend",
    configureServer({ middlewares, httpServer, watcher }) {
      const { answer, reopen } = backendOf(httpServer);
      middlewares.use(answer);
      watcher.add(CODE);
      watcher.on("change", (file) => {
        if (file.startsWith(CODE)) reopen();
      });
    },
    configurePreviewServer({ middlewares, httpServer }) {
      middlewares.use(backendOf(httpServer).answer);
    },
  };
}

function backendOf(httpServer: HttpServer | null) {
  let opening: Promise<Backend> | null = null;
  const reopen = () => {
    opening = openAfterEarlier();
    opening.catch((problem) => console.error("The local backend could not start.", problem));
    return opening;
  };
  // Pages are served while the data is still being opened. The first call waits for it.
  httpServer?.once("listening", reopen);
  httpServer?.on("upgrade", (request, socket, head) => {
    if (!request.url?.startsWith("/realtime/v1/")) return;
    (opening ?? reopen()).then(
      (backend) => backend.upgrade(request, socket, head),
      () => socket.destroy(),
    );
  });

  function answer(request: IncomingMessage, response: ServerResponse, next: () => void): void {
    const path = (request.url ?? "/").split("?")[0] ?? "/";
    if (!SERVED.test(path)) {
      if (PAGE.test(path)) response.setHeader("Content-Security-Policy", PAGE_POLICY);
      next();
      return;
    }
    (opening ?? reopen())
      .then((backend) => backend.answer(request, response))
      .catch(() => response.writeHead(503).end());
  }
  return { answer, reopen };
}

/**
 * After a change of code or settings, another backend starts in the same process while the earlier one still has the
 * data open. So the open backend is stored outside this module, and closed first.
 */
function openAfterEarlier(): Promise<Backend> {
  const inProcess: typeof globalThis & { localBackend?: Promise<Backend> } = globalThis;
  const earlier = inProcess.localBackend;
  inProcess.localBackend = (async () => {
    await earlier?.then((backend) => backend.close()).catch(() => {});
    const { module } = await runnerImport<typeof import("./backend")>(resolve(CODE, "backend.ts"));
    return module.openBackend({
      data: process.env.LOCAL_BACKEND_DATA || ".local-backend",
      forTests: process.env.LOCAL_BACKEND_TESTS === "1",
    });
  })();
  return inProcess.localBackend;
}
