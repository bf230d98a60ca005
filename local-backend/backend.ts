import type { IncomingMessage, ServerResponse } from "node:http";
import { openDatabase } from "./database/database";
import { plantSeeds } from "./database/seeds";
import { answer, type House } from "./front-door";
import { answerTests } from "./switches/console";
import { Switches } from "./switches/switches";

export interface Backend {
  answer(request: IncomingMessage, response: ServerResponse): Promise<void>;
  close(): Promise<void>;
}

/** `data` is a folder, or "memory" to keep nothing; `forTests` opens the test switches under `/__local/`. */
export async function openBackend({ data, forTests }: { data: string; forTests: boolean }): Promise<Backend> {
  const database = await openDatabase(data);
  await plantSeeds(database);
  const house: House = { database, switches: new Switches(forTests) };
  return {
    answer: (request, response) =>
      request.url?.startsWith("/__local/") ? answerTests(request, response, house) : answer(request, response, house),
    close: () => database.close(),
  };
}
