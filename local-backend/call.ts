import type { IncomingHttpHeaders } from "node:http";
import type { Visit } from "./auth/callers";
import type { Sql } from "./database/database";
import type { Fields } from "./input";
import type { Refusal } from "./refusal";
import type { Settings } from "./settings";

/** One request as the work behind the front door sees it. */
export interface Call extends Visit {
  method: string;
  /** What follows the area's own part of the address. */
  path: string;
  query: URLSearchParams;
  headers: IncomingHttpHeaders;
  body: Fields;
  /** Where the caller reached this server, for the links and picture addresses it is given. */
  origin: string;
  now: Date;
  sql: Sql;
  settings: Settings;
  /** Tests can make a named step inside the work fail, where the work asks for it. */
  broken(step: string): Refusal | null;
}

export interface Answer {
  status: number;
  headers?: Record<string, string>;
  /** Sent as JSON, unless it is bytes already. */
  body?: unknown;
}

/** A group of addresses that names its calls, does their work and words their failures in one way. */
export interface Area {
  prefix: string;
  name(request: Pick<Call, "method" | "path" | "query" | "body">): string;
  work(call: Call): Promise<Answer>;
  failure(refusal: Refusal): unknown;
}

/** What an action offers its callers: a value, sent as JSON. */
export type Action = (call: Call) => Promise<unknown>;
export type Actions = Record<string, Action>;
