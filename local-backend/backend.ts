/*
 * Assembles the local server from its parts: the database with its seeds, the realtime
 * connections, the automatic replies and the test switches. `openBackend` returns the functions
 * that an HTTP server calls for requests and upgrades, and the `close` that ends it all. Both
 * request handlers share one context, so a switch set through a test address is seen by ordinary
 * requests.
 */
import type { IncomingMessage, ServerResponse } from "node:http";
import type { Duplex } from "node:stream";
import { openDatabase } from "./database/database";
import { storeSeeds } from "./database/seeds";
import { openLive } from "./realtime/live";
import { answer, type ServerContext } from "./request-handler";
import { startAutoReplies } from "./sample-members/auto-reply";
import { answerTests } from "./switches/console";
import { Switches } from "./switches/switches";

export interface Backend {
  answer(request: IncomingMessage, response: ServerResponse): Promise<void>;
  /** Opens a realtime connection, by which a page gets changes at once. */
  upgrade(request: IncomingMessage, socket: Duplex, head: Buffer): void;
  close(): Promise<void>;
}

/** `data` is a folder, or "memory" to keep nothing; `forTests` opens the test switches under `/__local/`. */
export async function openBackend({ data, forTests }: { data: string; forTests: boolean }): Promise<Backend> {
  const database = await openDatabase(data);
  await storeSeeds(database);
  const live = await openLive(database);
  // Tests run without automatic replies, so there is nothing to stop later and `close` skips that
  // step.
  const stopAutoReplies = forTests ? null : await startAutoReplies(database);
  const context: ServerContext = { database, switches: new Switches(forTests) };
  return {
    // The address alone decides which handler gets a request; `forTests` reaches the test handler
    // through the switches in the context.
    answer: (request, response) =>
      request.url?.startsWith("/__local/")
        ? answerTests(request, response, context)
        : answer(request, response, context),
    upgrade: live.upgrade,
    // The database closes last, because the realtime connections and the automatic replies were
    // both started on it and must end first.
    async close() {
      await live.close();
      await stopAutoReplies?.();
      await database.close();
    },
  };
}
