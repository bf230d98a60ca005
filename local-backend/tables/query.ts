/*
 * Translates the parameters of a table request into the `where`, `order by` and `limit` parts of a
 * query. Filter values never enter the SQL text: they are pushed to the caller's array and
 * replaced by `$1`, `$2` and so on, so the array must go to the database with the text. Column
 * names can't be placeholders and pass through `columnName` instead. What isn't understood is
 * refused with 400 and not ignored.
 */
import { Refusal } from "../refusal";

/* Turns the part of the tables' query language that the client uses into SQL with separate values. */

const unsupported = (what: string) => new Refusal(400, `"${what}" isn't supported here.`, "PGRST100");

export function columnName(name: string): string {
  // Quoting alone wouldn't be enough, because a name could contain a quote. The quotes let
  // reserved words such as `order` serve as names.
  if (!/^[a-z_][a-z0-9_]*$/.test(name)) throw unsupported(name);
  return `"${name}"`;
}

export const columnList = (list: string): string =>
  list === "*"
    ? "*"
    : list
        .split(",")
        .map((name) => columnName(name.trim()))
        .join(", ");

const OPERATORS: Record<string, string> = {
  eq: "=",
  neq: "<>",
  gt: ">",
  gte: ">=",
  lt: "<",
  lte: "<=",
  ilike: "ilike",
};

/** Splits a list such as `a.eq.1,and(b.lt.2,c.is.null)` at its outer commas. Values may be in quotes. */
function splitList(list: string): string[] {
  const parts = [""];
  let depth = 0;
  let isQuoted = false;
  for (let at = 0; at < list.length; at += 1) {
    const character = list.charAt(at);
    // An escaped character is taken along with its backslash, so the quote in `"a\"b"` doesn't end
    // the value. `unquote` removes the backslash later.
    if (character === "\\" && isQuoted) {
      parts.push(`${parts.pop()}${character}${list.charAt(at + 1)}`);
      at += 1;
      continue;
    }
    if (character === '"') isQuoted = !isQuoted;
    else if (!isQuoted && character === "(") depth += 1;
    else if (!isQuoted && character === ")") depth -= 1;
    // In `a.eq.1,and(b.lt.2,c.is.null)` the first comma has depth 0 and starts a new part; the
    // second has depth 1 and stays.
    if (character === "," && depth === 0 && !isQuoted) parts.push("");
    else parts.push(`${parts.pop()}${character}`);
  }
  return parts;
}

const unquote = (value: string): string =>
  value.startsWith('"') && value.endsWith('"') ? value.slice(1, -1).replace(/\\(.)/g, "$1") : value;

function condition(column: string, test: string, values: unknown[]): string {
  // For `not.in.(1,2)` this gives `not.`, `in` and `(1,2)`, which on `id` become `not ("id" in
  // ($1, $2))`. A test of another shape leaves the operator empty and is refused below.
  const [, not = "", operator = "", value = ""] = /^(not\.)?([a-z]+)\.([\s\S]*)$/.exec(test) ?? [];
  const name = columnName(column);
  const place = (given: string) => `$${values.push(unquote(given))}`;
  const comparison = OPERATORS[operator];
  let written: string;
  if (comparison) written = `${name} ${comparison} ${place(value)}`;
  else if (operator === "is" && value === "null") written = `${name} is null`;
  else if (operator === "in") {
    const list = value.slice(1, -1);
    // SQL doesn't allow `in ()`, so an empty list becomes a condition that no row meets.
    written = list === "" ? "false" : `${name} in (${splitList(list).map(place).join(", ")})`;
  } else throw unsupported(`${column}=${test}`);
  return not ? `not (${written})` : written;
}

/**
 * `or` with `(a.eq.1,and(b.lt.2,c.is.null))` becomes `("a" = $1 or ("b" < $2 and "c" is null))`.
 * The outer brackets keep the group together when it is joined with other filters.
 */
function group(kind: string, list: string, values: unknown[]): string {
  const parts = splitList(list.slice(1, -1)).map((part) => {
    const nested = /^(and|or)(\([\s\S]*\))$/.exec(part);
    if (nested) return group(nested[1] ?? "", nested[2] ?? "", values);
    // Only the first dot separates the column, so `score.gte.1.5` keeps `1.5` whole.
    const dot = part.indexOf(".");
    return condition(part.slice(0, dot), part.slice(dot + 1), values);
  });
  return `(${parts.join(` ${kind} `)})`;
}

const NOT_FILTERS = new Set(["select", "order", "limit", "offset", "on_conflict", "columns"]);

/** All filters of an address as a `where` clause; empty if there are none. */
export function filters(query: URLSearchParams, values: unknown[]): string {
  // A repeated name counts each time: `age=gte.3&age=lt.9` gives two conditions.
  const parts = [...query]
    .filter(([name]) => !NOT_FILTERS.has(name))
    .map(([name, test]) =>
      name === "and" || name === "or" ? group(name, test, values) : condition(name, test, values),
    );
  return parts.length > 0 ? ` where ${parts.join(" and ")}` : "";
}

export function order(query: URLSearchParams): string {
  const wanted = query.get("order");
  if (!wanted) return "";
  const columns = wanted.split(",").map((each) => {
    const [name = "", ...how] = each.split(".");
    const isKnown = how.every((word) => ["asc", "desc", "nullsfirst", "nullslast"].includes(word));
    if (!isKnown) throw unsupported(each);
    const nulls = how.find((word) => word.startsWith("nulls"));
    // `slice(5)` cuts off `nulls`, so `created_at.desc.nullslast` becomes `"created_at" desc nulls
    // last`.
    return `${columnName(name)}${how.includes("desc") ? " desc" : ""}${nulls ? ` nulls ${nulls.slice(5)}` : ""}`;
  });
  return ` order by ${columns.join(", ")}`;
}

/** The service never returns more rows at once than this. */
const MAX_ROWS = 1000;

export function range(query: URLSearchParams): string {
  const number = (name: string, otherwise: number) => {
    const given = query.get(name);
    // Only digits pass, because these numbers go straight into the SQL. A `limit=5000` passes too
    // but is lowered to 1000.
    if (given !== null && !/^\d{1,9}$/.test(given)) throw unsupported(`${name}=${given}`);
    return given === null ? otherwise : Number(given);
  };
  return ` limit ${Math.min(number("limit", MAX_ROWS), MAX_ROWS)} offset ${number("offset", 0)}`;
}
