import { readFileSync } from "node:fs";
import { PGlite } from "@electric-sql/pglite";
import { projectFile } from "../project";
import { claimFolder } from "./folder";

export interface Sql {
  rows<Row>(text: string, values?: unknown[]): Promise<Row[]>;
  row<Row>(text: string, values?: unknown[]): Promise<Row | undefined>;
}

export interface Caller {
  now: Date;
  memberId: string | null;
}

export interface Database {
  /** One call's work, kept whole or not at all; `call_time()` and `auth.uid()` answer for its caller. */
  transaction<Result>(caller: Caller, work: (sql: Sql) => Promise<Result>): Promise<Result>;
  /** Hears of changed rows, each by its table and key, once the work that changed them is kept. */
  onChange(hear: (change: RowChange | Broadcast) => void): Promise<() => Promise<void>>;
  close(): Promise<void>;
}

/** Something has changed that a page asks for again. */
export interface Broadcast {
  topic: string;
}

export interface RowChange {
  table: string;
  type: "INSERT" | "UPDATE" | "DELETE";
  key: Record<string, string>;
}

/** In the order in which later files refer to earlier ones. */
const TABLES = ["base", "roles", "accounts", "library", "play", "service"];

/** What the hosted service installs, and runs again for newer rules: members' conversations. */
const MIGRATION = "../database/member-messaging.sql";

/** `folder` is where the data stays between starts; "memory" keeps nothing. */
export async function openDatabase(folder: string): Promise<Database> {
  const claim = folder === "memory" ? null : claimFolder(folder);
  if (!claim && folder !== "memory") {
    console.warn(`The data in ${folder} is in use by another server: this one forgets its own when it stops.`);
  }
  const postgres = await PGlite.create(claim ? { dataDir: claim.folder } : {});
  const run = (area: string) => postgres.exec(readFileSync(projectFile(`database/${area}.sql`), "utf8"));
  for (const area of TABLES) await run(area);
  await postgres.exec(readFileSync(projectFile(MIGRATION), "utf8"));
  await run("social");

  return {
    transaction: (caller, work) =>
      postgres.transaction(async (transaction) => {
        const rows = async <Row>(text: string, values?: unknown[]) => (await transaction.query<Row>(text, values)).rows;
        const row = async <Row>(text: string, values?: unknown[]) => (await rows<Row>(text, values))[0];
        await rows("select set_config('call.time', $1, true), set_config('call.member', $2, true)", [
          caller.now.toISOString(),
          caller.memberId ?? "",
        ]);
        return work({ rows, row });
      }),
    onChange: (hear) => postgres.listen("row_changes", (payload) => hear(JSON.parse(payload))),
    async close() {
      await postgres.close();
      claim?.release();
    },
  };
}
