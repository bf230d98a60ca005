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
  close(): Promise<void>;
}

/** In the order in which later files refer to earlier ones. */
const TABLES = ["base", "accounts", "library", "play", "service"];

/** `folder` is where the data stays between starts; "memory" keeps nothing. */
export async function openDatabase(folder: string): Promise<Database> {
  const claim = folder === "memory" ? null : claimFolder(folder);
  if (!claim && folder !== "memory") {
    console.warn(`The data in ${folder} is in use by another server: this one forgets its own when it stops.`);
  }
  const postgres = await PGlite.create(claim ? { dataDir: claim.folder } : {});
  for (const area of TABLES) await postgres.exec(readFileSync(projectFile(`database/${area}.sql`), "utf8"));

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
    async close() {
      await postgres.close();
      claim?.release();
    },
  };
}
