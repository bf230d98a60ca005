import type { IncomingHttpHeaders } from "node:http";
import type { Visit } from "./auth/callers";
import type { Sql } from "./database/database";
import type { Fields } from "./input";
import type { Refusal } from "./refusal";
import type { Settings } from "./settings";

/** One request, with everything that is needed to answer it. */
export interface Call extends Visit {
  method: string;
  /** The rest of the address after the area's prefix. */
  path: string;
  query: URLSearchParams;
  headers: IncomingHttpHeaders;
  body: Fields;
  /** The address by which the caller reached this server, for links and pictures in the answer. */
  origin: string;
  now: Date;
  sql: Sql;
  settings: Settings;
  /** Returns a refusal if a test wants this step of the work to fail. */
  failureAt(step: string): Refusal | null;
}

export interface Answer {
  status: number;
  headers?: Record<string, string>;
  /** Sent as JSON, unless it is bytes already. */
  body?: unknown;
}

/** A group of addresses whose calls are named, answered and refused in the same way. */
export interface Area {
  prefix: string;
  name(request: Pick<Call, "method" | "path" | "query" | "body">): string;
  work(call: Call): Promise<Answer>;
  failure(refusal: Refusal): unknown;
}

/** Returns the answer to a call, which is sent as JSON. */
export type Action = (call: Call) => Promise<unknown>;
export type Actions = Record<string, Action>;
