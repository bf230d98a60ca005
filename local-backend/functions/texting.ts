/*
 * Runs texting actions on a store that is put together from the database for one call and written
 * back afterwards. `texting` checks the caller with `requireFounder`, merges the member's row with
 * the shared one, lets `sourcesOf` gather the member's characters, personas and RPs, and hands it
 * all to `textingAnswer`. The store is then split again: `policy` and `routes` go to the shared
 * row, the rest to the member's.
 */
import { textingAnswer } from "../../src/texting/core/actions";
import { type TextingCharacter, TextingRefusal, type TextingSources } from "../../src/texting/core/records";
import { newTextingStore, type TextingStore } from "../../src/texting/core/store";
import { isFounder, requireFounder } from "../account/founder";
import type { Action, Call } from "../call";
import { list, record, text } from "../input";
import { memberOf } from "../member";
import { Refusal } from "../refusal";

/**
 * Codes that aren't listed here are answered with 400.
 */
const STATUS: Record<string, number> = { NOT_FOUND: 404, TIME_CONFLICT: 409, SESSION_INACTIVE: 409, FORBIDDEN: 403 };

/** Whether the caller may use the phone and texting. */
export const phoneAccess: Action = async (call) => {
  const founder = await isFounder(call);
  return { allowed: founder, founder, rp_phone_enabled: founder };
};

/** Texting with characters. The rules are the same as in the app, and the data is the member's. */
export const texting: Action = async (call) => {
  const { sql, body, now } = call;
  const { id } = memberOf(call);
  const action = text(body.action);
  // This action asks whether texting is available, so someone who isn't a founder gets a plain
  // "no" here before `requireFounder` is reached.
  if (action === "access" && !(await isFounder(call))) return { allowed: false };
  await requireFounder(call);
  const kept = await sql.row<{ store: TextingStore }>("select store from texting_stores where user_id = $1", [id]);
  const shared = await sql.row<{ store: Pick<TextingStore, "policy" | "routes"> }>(
    "select store from texting_stores where user_id is null",
  );
  // Later spreads win. A new store fills in whatever the rows lack, and the shared `policy` and
  // `routes` replace any others. A member without a row adds nothing, since spreading undefined
  // has no effect.
  const store: TextingStore = { ...newTextingStore(), ...kept?.store, ...shared?.store };
  try {
    const sources = await sourcesOf(call);
    const newId = () => crypto.randomUUID();
    const answer = textingAnswer({ store, sources, now, newId, role: "founder" }, action, body);
    // Has to come after `textingAnswer`, so that changes which it made to `store` are saved. If it
    // throws, neither row is written here.
    const { policy, routes, ...own } = store;
    await keep(call, id, own);
    await keep(call, null, { policy, routes });
    return answer;
  } catch (failure) {
    // Only refusals by the texting rules become answers with a status; other failures pass through
    // unchanged.
    if (!(failure instanceof TextingRefusal)) throw failure;
    throw new Refusal(STATUS[failure.code] ?? 400, failure.message, failure.code);
  }
};

const keep = ({ sql }: Call, id: string | null, store: unknown) =>
  sql.rows(
    `insert into texting_stores (user_id, store) values ($1, $2)
     on conflict (user_id) do update set store = excluded.store`,
    [id, JSON.stringify(store)],
  );

async function sourcesOf(call: Call): Promise<TextingSources> {
  const { sql } = call;
  const { id } = memberOf(call);
  const characters = await sql.rows<TextingCharacter>(
    `select id, title as name, summary, tags, image_url as avatar_url from zeduzururizi_creator_content
      where creator_user_id = $1 and item_type = 'character' order by updated_at desc, id`,
    [id],
  );
  const personas = await sql.rows<TextingSources["personas"][number]>(
    "select id, name, notes as summary, is_default from personas where user_id = $1 order by is_default desc, created_at, id",
    [id],
  );
  // The left join keeps RPs that have no world document; their `world` is null.
  const rps = await sql.rows<{ id: string; title: string; persona_name: string; updated_at: Date; world: unknown }>(
    `select r.id, r.title, r.persona_name, r.updated_at, d.payload as world from rps r
      left join rp_documents d on d.rp_id = r.id and d.doc_type = 'world_bible'
      where r.user_id = $1 order by r.updated_at desc, r.id`,
    [id],
  );
  // `world` is taken out of each RP and serves only to build its cast. `record` and `list` turn a
  // missing or malformed world into an empty cast instead of failing.
  return {
    characters,
    personas,
    story_rps: rps.map(({ world, updated_at, ...rp }) => ({
      ...rp,
      scenario_name: rp.title,
      updated_at: new Date(updated_at).toISOString(),
      archived: false,
      cast: list(record(world).characters)
        .map(record)
        .map((character) => ({
          id: text(character.id),
          name: text(character.name),
          summary: text(character.role) || text(character.notes),
          tags: [],
          avatar_url: text(character.image_url),
        })),
    })),
  };
}
