/*
 * Serves direct reads and writes of tables under `/rest/v1/`. A request must name an open table
 * and come from a member before its SQL is built. The work then runs inside `asMember`, which
 * switches the database role first. Names from the address and body become checked SQL text, while
 * the values collect in one array whose order gives the placeholders their numbers.
 */
import type { Answer, Area, Call } from "../call";
import { Refusal } from "../refusal";
import { asMember } from "./as-member";
import { columnList, columnName, filters, order, range } from "./query";

/** The tables that clients of the hosted service can read and write directly, under its policies. */
const OPEN = new Set([
  "zeduzururizi_profiles",
  "zeduzururizi_creator_content",
  "zeduzururizi_social_blocks",
  "zeduzururizi_social_threads",
  "zeduzururizi_social_members",
  "zeduzururizi_social_messages",
  "zeduzururizi_social_reports",
  "zeduzururizi_social_comments",
  "zeduzururizi_social_likes",
  "zeduzururizi_social_activity",
  "zeduzururizi_social_notifications",
  "rerozora_community_follows",
  "rerozora_announcement_dismissals",
]);

/**
 * Builds the SQL of a write and fills `values` along the way. A PATCH of `{"name": "A"}` with
 * `id=eq.7` ends in `set "name" = $1 where "id" = $2`, with the values `A` and `7`. The changes
 * must be built before the filters, or the numbers would differ.
 */
function statement({ method, path, query, body, headers }: Call, values: unknown[]): string {
  const table = columnName(path);
  const returning = String(headers.prefer ?? "").includes("return=representation")
    ? ` returning ${columnList(query.get("select") ?? "*")}`
    : "";
  const columns = Object.keys(body).map(columnName);
  // `push` returns the new length, which is the number of the placeholder just added. This is a
  // function so that a DELETE, which ignores the body, adds no values that its SQL doesn't
  // mention.
  const placeholders = () => Object.values(body).map((value) => `$${values.push(value)}`);
  if (method === "POST") {
    // With this preference a duplicate row is skipped without an error, and `returning` leaves it
    // out too.
    const onConflict = String(headers.prefer ?? "").includes("resolution=ignore-duplicates")
      ? " on conflict do nothing"
      : "";
    return `insert into ${table} (${columns.join(", ")}) values (${placeholders().join(", ")})${onConflict}${returning}`;
  }
  if (method === "PATCH") {
    // `Object.keys` and `Object.values` share one order, so position `at` pairs a column with its
    // own value.
    const changes = placeholders().map((value, at) => `${columns[at]} = ${value}`);
    return `update ${table} set ${changes.join(", ")}${requiredFilters(query, values)}${returning}`;
  }
  if (method === "DELETE") return `delete from ${table}${requiredFilters(query, values)}${returning}`;
  throw new Refusal(405, "Tables don't support this kind of request.");
}

/** Refuses a request without a filter, which would affect every row. */
function requiredFilters(query: URLSearchParams, values: unknown[]): string {
  const where = filters(query, values);
  if (!where) throw new Refusal(400, "Name the rows to change.", "21000");
  return where;
}

async function read(call: Call): Promise<Answer> {
  const { sql, path, query, headers, method } = call;
  const values: unknown[] = [];
  // Both queries below use this text and the same `values`, so the count follows the same filters
  // as the rows.
  const from = `${columnName(path)}${filters(query, values)}`;
  // HEAD skips the rows, but a wanted count still runs, so a client can learn the total alone.
  const rows =
    method === "HEAD"
      ? []
      : await sql.rows<{ row: unknown }>(
          `select to_json(found) as row
             from (select ${columnList(query.get("select") ?? "*")} from ${from}${order(query)}${range(query)}) found`,
          values,
        );
  const isCounted = String(headers.prefer ?? "").includes("count=exact");
  const total = isCounted
    ? await sql.row<{ count: number }>(`select count(*)::int as count from ${from}`, values)
    : null;
  const shown = rows.length > 0 ? `0-${rows.length - 1}` : "*";
  return {
    ...rowsAnswer(
      call,
      rows.map(({ row }) => row),
    ),
    headers: { "Content-Range": `${shown}/${total?.count ?? "*"}`, "Access-Control-Expose-Headers": "Content-Range" },
  };
}

/**
 * A client that accepts the object type wants exactly one row and gets it without an array. No row
 * or several rows are refused with 406.
 */
function rowsAnswer({ method, headers }: Call, rows: unknown[]): Answer {
  if (method === "HEAD") return { status: 200 };
  if (!String(headers.accept ?? "").includes("vnd.pgrst.object")) return { status: 200, body: rows };
  if (rows.length === 1) return { status: 200, body: rows[0] };
  throw new Refusal(406, "Cannot coerce the result to a single JSON object", "PGRST116");
}

export const tablesArea: Area = {
  prefix: "/rest/v1/",
  name: ({ path }) => `tables/${path}`,
  work(call) {
    const { sql, member, tokenProblem, method, path, headers } = call;
    // This comes before the check for a member, so a visitor also gets 404 for a table that isn't
    // open.
    if (!OPEN.has(path)) throw new Refusal(404, `Could not find the table public.${path}`, "PGRST205");
    if (!member) throw new Refusal(401, tokenProblem?.message ?? "Sign in to continue.", "42501");
    return asMember(sql, async () => {
      if (method === "GET" || method === "HEAD") return read(call);
      const values: unknown[] = [];
      const written = statement(call, values);
      if (!String(headers.prefer ?? "").includes("return=representation")) {
        await sql.rows(written, values);
        return { status: 204 };
      }
      // The write becomes a `with` query so that its rows can be read as JSON. That needs the
      // `returning` clause, which `statement` adds under the same condition that leads here.
      const rows = await sql.rows<{ row: unknown }>(
        `with written as (${written}) select to_json(written) as row from written`,
        values,
      );
      return rowsAnswer(
        call,
        rows.map(({ row }) => row),
      );
    });
  },
  failure: ({ message, code }) => ({
    message,
    code: code ?? "PGRST000",
    details: code === "PGRST116" ? "The result contains 0 rows" : null,
    hint: null,
  }),
};
