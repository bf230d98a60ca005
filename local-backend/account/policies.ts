/*
 * Connects the legal documents in force with what members have accepted. An acceptance holds the
 * type, version and hash of a document, so a change in one of these makes the policy count as not
 * accepted.
 */
import type { Sql } from "../database/database";

export interface Policy {
  id: string;
  acceptance_type: string;
  document_key: string;
  version: string;
  content_sha256: string;
  public_url: string;
}

/** The policies a member of this distribution has to accept, in the order in which they are shown. */
export function policiesInForce(sql: Sql, distribution: string): Promise<Policy[]> {
  // A type that isn't in the array has no position, and Postgres sorts such nulls last.
  return sql.rows<Policy>(
    `select id, acceptance_type, document_key, version, content_sha256, public_url from legal_documents
      where active and distribution = $1
      order by array_position(
        array['terms', 'privacy', 'aup', 'safety_acknowledgement', 'distribution_terms'], acceptance_type)`,
    [distribution],
  );
}

/**
 * Records the list it is given and doesn't look up what is active now. Accepting a policy again
 * changes nothing.
 */
export async function acceptPolicies(sql: Sql, memberId: string, policies: Policy[]): Promise<void> {
  for (const { acceptance_type, version, content_sha256 } of policies) {
    // The values go in by position, so their order has to follow the table's columns.
    await sql.rows("insert into legal_acceptances values ($1, $2, $3, $4) on conflict do nothing", [
      memberId,
      acceptance_type,
      version,
      content_sha256,
    ]);
  }
}

export async function hasAcceptedAll(sql: Sql, memberId: string, distribution: string): Promise<boolean> {
  // Searches for one active document without a matching acceptance. If the distribution has no
  // active documents, none is missing and the answer is true.
  const missing = await sql.row(
    `select 1 from legal_documents d where active and distribution = $2 and not exists (
       select 1 from legal_acceptances a
        where a.user_id = $1 and a.acceptance_type = d.acceptance_type
          and a.version = d.version and a.content_sha256 = d.content_sha256)`,
    [memberId, distribution],
  );
  return !missing;
}
