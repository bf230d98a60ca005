import { createServer } from "node:http";
import { openBackend } from "./backend";

/** The backend alone, without the pages: for tests that run in Node. */
export async function startBackend({
  data = "memory",
  port = 0,
} = {}): Promise<{ origin: string; close(): Promise<void> }> {
  const backend = await openBackend({ data, forTests: true });
  const server = createServer((request, response) => void backend.answer(request, response));
  server.on("upgrade", backend.upgrade);
  await new Promise<void>((resolve) => server.listen(port, "127.0.0.1", resolve));
  const address = server.address();
  const actualPort = typeof address === "object" && address ? address.port : port;
  return {
    origin: `http://127.0.0.1:${actualPort}`,
    async close() {
      server.closeAllConnections();
      const closed = new Promise((resolve) => server.close(resolve));
      // Open realtime connections would keep the server from closing.
      await backend.close();
      await closed;
    },
  };
}
