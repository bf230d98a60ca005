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
  /**
   * Does the work of one call. Either all of it is stored or nothing. `call_time()` and `auth.uid()` return the
   * caller's values.
   */
  transaction<Result>(caller: Caller, work: (sql: Sql) => Promise<Result>): Promise<Result>;
  /** Calls `listener` for each changed row once the change is stored. Returns a function that ends this. */
  onChange(listener: (change: RowChange | Broadcast) => void): Promise<() => Promise<void>>;
  close(): Promise<void>;
}

/** Tells pages that something has changed, so that they read it again. */
export interface Broadcast {
  topic: string;
}

export interface RowChange {
  table: string;
  type: "INSERT" | "UPDATE" | "DELETE";
  key: Record<string, string>;
}

/** In this order, because later files refer to earlier ones. */
const SQL_FILES = ["base", "roles", "accounts", "library", "play", "service"];

/** Members' conversations. The hosted service uses the same file, and runs it again to get newer rules. */
const MIGRATION = "../database/member-messaging.sql";

/** `folder` is where the data stays between starts; "memory" keeps nothing. */
export async function openDatabase(folder: string): Promise<Database> {
  const claim = folder === "memory" ? null : claimFolder(folder);
  if (!claim && folder !== "memory") {
    console.warn(`Another server is using the data in ${folder}: this one will lose its data when it stops.`);
  }
  const postgres = await PGlite.create(claim ? { dataDir: claim.folder } : {});
  const runFile = (name: string) => postgres.exec(readFileSync(projectFile(`database/${name}.sql`), "utf8"));
  for (const name of SQL_FILES) await runFile(name);
  await postgres.exec(readFileSync(projectFile(MIGRATION), "utf8"));
  await runFile("social");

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
    onChange: (listener) => postgres.listen("row_changes", (payload) => listener(JSON.parse(payload))),
    async close() {
      await postgres.close();
      claim?.release();
    },
  };
}
