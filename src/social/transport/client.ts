import type { PostgrestClient } from "@supabase/postgrest-js";
import type { LiveParts } from "../../backend/transport/live-parts";
import { isUuid } from "../../kit/ids";
import { findPublished } from "../../kit/publish";

/** The authenticated client of the service, as a host hands it over. */
export interface SocialClient extends Pick<PostgrestClient, "from" | "rpc">, LiveParts {
  auth: { getUser(): PromiseLike<{ data: { user: { id: string } | null }; error: unknown }> };
}

export function requireClient(client: unknown, ...parts: readonly string[]): asserts client is SocialClient {
  const isWhole = parts.every((part) => typeof (client as Record<string, unknown> | null)?.[part] === "function");
  if (!isWhole || typeof (client as Partial<SocialClient>).auth?.getUser !== "function") {
    throw new Error("An authenticated client of the backend service is required.");
  }
}

/** The service's error code for a row that exists already. */
export const DUPLICATE_ROW = "23505";

const confirmed = new WeakMap<SocialClient, string>();

/** The id of the signed-in member. The service is asked again only if another member may have signed in. */
export async function readMemberId(client: SocialClient, errorText: string): Promise<string> {
  const here = findPublished("RerozoraBackend")?.user()?.id;
  if (here && here === confirmed.get(client)) return here;
  const { data, error } = await client.auth.getUser();
  if (error) throw error;
  if (!data.user) throw new Error(errorText);
  confirmed.set(client, data.user.id);
  return data.user.id;
}

type ServiceAnswer<Data> = PromiseLike<{ data: Data; error: unknown }>;

/** Throws the service's own error. */
export async function answer<Data>(asked: ServiceAnswer<Data>): Promise<NonNullable<Data>> {
  const { data, error } = await asked;
  if (error) throw error;
  return data as NonNullable<Data>;
}

export function requireIds(ids: readonly string[], errorText: string): void {
  if (!ids.every(isUuid)) throw new Error(errorText);
}

/** How many rows the service returns at once, and how many ids fit into an address. */
const MAX_ROWS = 1000;
const MAX_IDS = 100;

/** Reads all rows, page by page. The query must order them. */
export async function everyRow<Row>(ask: (from: number, to: number) => ServiceAnswer<Row[] | null>): Promise<Row[]> {
  const rows: Row[] = [];
  for (;;) {
    const page = await answer(ask(rows.length, rows.length + MAX_ROWS - 1));
    rows.push(...page);
    // The service may return fewer rows than requested, but its limit is never below 100.
    if (page.length < 100) return rows;
  }
}

/** Asks about many ids in several requests. */
export async function inPortions<Row>(
  ids: readonly string[],
  ask: (ids: readonly string[]) => Promise<Row[]>,
): Promise<Row[]> {
  const distinct = [...new Set(ids)];
  const portions = Array.from({ length: Math.ceil(distinct.length / MAX_IDS) }, (_, at) =>
    distinct.slice(at * MAX_IDS, (at + 1) * MAX_IDS),
  );
  return (await Promise.all(portions.map(ask))).flat();
}

/** Like `inPortions`, for queries where the rows of each request fit into one answer. */
export const rowsFor = <Row>(
  ids: readonly string[],
  ask: (ids: readonly string[]) => ServiceAnswer<Row[] | null>,
): Promise<Row[]> => inPortions(ids, (portion) => answer(ask(portion)));

export interface ProfileRow {
  user_id: string;
  handle: string;
  display_name: string;
  avatar_url?: string | null;
}

const PROFILE_COLUMNS = "user_id,handle,display_name,avatar_url";

export async function profilesOf(client: SocialClient, ids: readonly string[]): Promise<Map<string, ProfileRow>> {
  const rows = await rowsFor<ProfileRow>(ids, (portion) =>
    client.from("zeduzururizi_profiles").select(PROFILE_COLUMNS).in("user_id", portion),
  );
  return new Map(rows.map((row) => [row.user_id, row]));
}

/** In a search pattern, an underscore matches any character. */
const escapePattern = (handle: string): string => handle.replaceAll("_", "\\_");

/** Older accounts have handles of up to 30 characters. */
export async function profileByHandle(
  client: SocialClient,
  given: string,
  errorText: string,
): Promise<ProfileRow | null> {
  const handle = given.trim().replace(/^@/, "").toLowerCase();
  if (!/^[a-z0-9_]{3,30}$/.test(handle)) throw new Error(errorText);
  const rows = await answer(
    client.from("zeduzururizi_profiles").select(PROFILE_COLUMNS).ilike("handle", escapePattern(handle)).limit(1),
  );
  return (rows as ProfileRow[])[0] ?? null;
}

export async function profilesByPrefix(client: SocialClient, given: string, most: number): Promise<ProfileRow[]> {
  const prefix = given.replace(/[^a-z0-9_]/gi, "").slice(0, 24);
  if (prefix.length < 2) return [];
  return answer(
    client
      .from("zeduzururizi_profiles")
      .select(PROFILE_COLUMNS)
      .ilike("handle", `${escapePattern(prefix)}%`)
      .order("handle")
      .limit(most) as ServiceAnswer<ProfileRow[]>,
  );
}

const MAX_NAME_LENGTH = 60;
/** Scripts that are written without spaces, so that the words of a name can't be told apart. */
const SPACELESS =
  /[\p{Script=Han}\p{Script=Hira}\p{Script=Kana}\p{Script=Thai}\p{Script=Khmer}\p{Script=Lao}\p{Script=Mymr}]/u;

/**
 * A filter for names in which a word starts with the typed one. Characters that mean something in the query are
 * replaced by `_`, which matches any character. So is the apostrophe, which keyboards write in several ways.
 */
function nameFilter(word: string): string {
  const typed = word.replace(/["\\%*'’]/g, "_");
  const patterns = SPACELESS.test(word) ? [`%${typed}%`] : [`${typed}%`, `% ${typed}%`, `%-${typed}%`];
  return patterns.map((pattern) => `display_name.ilike."${pattern}"`).join();
}

/** Finds members by their handle, or by the words of their name in any alphabet. */
export async function profilesByWords(client: SocialClient, given: string, most: number): Promise<ProfileRow[]> {
  const typed = given.normalize("NFC").trim().slice(0, MAX_NAME_LENGTH);
  const words = typed.startsWith("@") ? [] : typed.split(/\s+/);
  const isEnough = [...typed].length > 1 || SPACELESS.test(typed);
  const named = words.reduce(
    (asked, word) => asked.or(nameFilter(word)),
    client.from("zeduzururizi_profiles").select(PROFILE_COLUMNS),
  );
  const [byHandle, byName] = await Promise.all([
    /^[\w@.\s-]+$/.test(typed) ? profilesByPrefix(client, typed, most) : [],
    words.length > 0 && isEnough ? answer(named.order("display_name").limit(most) as ServiceAnswer<ProfileRow[]>) : [],
  ]);
  return [...new Map([...byHandle, ...byName].map((row) => [row.user_id, row])).values()];
}
