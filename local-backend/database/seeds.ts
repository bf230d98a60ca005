import { createHash } from "node:crypto";
import { readFileSync } from "node:fs";
import { projectFile } from "../project";
import type { Database, Sql } from "./database";

/** What a new service starts with. Each part is planted once: what has been changed since then stays changed. */
export function plantSeeds(database: Database): Promise<void> {
  return database.transaction({ now: new Date(), memberId: null }, async (sql) => {
    if (await isEmpty(sql, "legal_documents")) await plantPolicies(sql);
  });
}

async function isEmpty(sql: Sql, table: string): Promise<boolean> {
  return (await sql.row(`select 1 from ${table} limit 1`)) === undefined;
}

interface PolicySeed {
  acceptance_type: string;
  document_key: string;
  version: string;
  text: string;
  /** Absent for a policy that holds however the member got the app. */
  distribution?: string;
}

async function plantPolicies(sql: Sql): Promise<void> {
  const policies: PolicySeed[] = JSON.parse(readSeed("policies/policies.json"));
  for (const { acceptance_type, document_key, version, text, distribution } of policies) {
    const sha256 = createHash("sha256")
      .update(readSeed(`policies/${text}`))
      .digest("hex");
    for (const place of distribution ? [distribution] : ["DIRECT", "GOOGLE_PLAY"]) {
      await sql.rows(
        `insert into legal_documents (distribution, acceptance_type, document_key, version, content_sha256, public_url)
         values ($1, $2, $3, $4, $5, $6)`,
        [place, acceptance_type, document_key, version, sha256, `https://example.com/legal/${document_key}`],
      );
    }
  }
}

function readSeed(path: string): string {
  return readFileSync(projectFile(`seeds/${path}`), "utf8");
}
