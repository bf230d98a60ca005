import { createHash } from "node:crypto";
import { readFileSync } from "node:fs";
import type { Fields } from "../input";
import { projectFile } from "../project";
import type { Database, Sql } from "./database";

/** Stores the data that a new service starts with. Each part is stored only once, so that later changes to it stay. */
export function storeSeeds(database: Database): Promise<void> {
  return database.transaction({ now: new Date(), memberId: null }, async (sql) => {
    if (await isEmpty(sql, "legal_documents")) await storePolicies(sql);
    if (await isEmpty(sql, "zeduzururizi_creator_content")) await storeLibrary(sql);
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
  /** Missing if the policy applies to both distributions. */
  distribution?: string;
}

async function storePolicies(sql: Sql): Promise<void> {
  const policies: PolicySeed[] = JSON.parse(readSeed("policies/policies.json"));
  for (const { acceptance_type, document_key, version, text, distribution } of policies) {
    const sha256 = createHash("sha256")
      .update(readSeed(`policies/${text}`))
      .digest("hex");
    for (const each of distribution ? [distribution] : ["DIRECT", "GOOGLE_PLAY"]) {
      await sql.rows(
        `insert into legal_documents (distribution, acceptance_type, document_key, version, content_sha256, public_url)
         values ($1, $2, $3, $4, $5, $6)`,
        [each, acceptance_type, document_key, version, sha256, `https://example.com/legal/${document_key}`],
      );
    }
  }
}

interface CreatorSeed {
  id: string;
  handle: string;
  display_name: string;
  bio: string;
}

async function storeLibrary(sql: Sql): Promise<void> {
  const creators: CreatorSeed[] = JSON.parse(readSeed("library/creators.json"));
  for (const { id, handle, display_name, bio } of creators) {
    // Without a password nobody can sign in as one of them.
    await sql.rows("insert into auth.users (id, email) values ($1, $2)", [id, `${handle}@example.com`]);
    await sql.rows("insert into profiles (id, age_band) values ($1, 'adult')", [id]);
    await sql.rows("insert into zeduzururizi_profiles (user_id, handle, display_name, bio) values ($1, $2, $3, $4)", [
      id,
      handle,
      display_name,
      bio,
    ]);
  }
  // The data contains only the names of the picture files, which this server has under `/storage/v1/library/`.
  const text = readSeed("library/content.json").replace(/"(?=[\w-]+\.(?:webp|png|jpe?g)")/g, '"/storage/v1/library/');
  const creations: Fields[] = JSON.parse(text);
  await sql.rows(
    `insert into zeduzururizi_creator_content
     select * from json_populate_recordset(null::zeduzururizi_creator_content, $1)`,
    [JSON.stringify(creations.map((creation) => ({ ...creation, image_url: creation.image_url ?? "" })))],
  );
  // Everything was published just now. This spreads it over the last weeks, so that the feed looks real.
  await sql.rows(
    `update zeduzururizi_social_activity a set created_at = now() - place * interval '11 hours'
     from (select id, row_number() over (order by created_at desc) as place from zeduzururizi_creator_content) c
     where a.content_id = c.id`,
  );
}

function readSeed(path: string): string {
  return readFileSync(projectFile(`seeds/${path}`), "utf8");
}
