/*
 * Creates an RP from a scenario and a persona, together with its first two documents and, if the
 * scenario has one, its opening message. The idempotency key is looked up before anything else is
 * read or written, so a repeated request can end early. The scenario, persona and date are then
 * checked before the first insert. The scene and the World Bible are built from the scenario's
 * loosely shaped payload, which the helpers below bring into one form; the cast's characters are
 * loaded separately and added to the World Bible.
 */
import { BIBLE_KEYS } from "../../src/service/world-bible";
import type { Call } from "../call";
import { type Fields, isRecord, list, record, requiredText, text, uuid } from "../input";
import { type Creation, usableCreation } from "../library/creations";
import type { Persona } from "../library/personas";
import { memberOf } from "../member";
import { notFound, Refusal, sentBefore } from "../refusal";
import { writeDocument } from "./documents";
import { appendMessage } from "./messages";

/** Starts a scenario with one of the member's personas. A repeated key returns the RP that it has already started. */
export async function startRp(call: Call): Promise<{ rp_id: string }> {
  const { sql, body } = call;
  const member = memberOf(call);
  const { repeatedKeys } = call.settings;
  const given = requiredText(body.idempotency_key, "This request to start a story has no key.");
  // With "ignored", the key becomes null. In SQL, a comparison with null is never true, so the
  // query below finds nothing and each repetition starts another RP.
  const key = repeatedKeys === "ignored" ? null : given;
  const begun = await sql.row<{ id: string }>("select id from rps where user_id = $1 and idempotency_key = $2", [
    member.id,
    key,
  ]);
  // The setting matters only if the key was found. Unless it says "refused", the caller gets the
  // id of the earlier RP, and no documents or messages are written again.
  if (begun && repeatedKeys === "refused") throw sentBefore();
  if (begun) return { rp_id: begun.id };

  const scenario = await usableCreation(sql, body.scenario_id, member.id);
  // This also covers a scenario that wasn't found: undefined is not "scenario".
  if (scenario?.item_type !== "scenario") throw notFound();
  const persona = await sql.row<Persona>("select * from personas where id = $1 and user_id = $2", [
    uuid(body.persona_id),
    member.id,
  ]);
  if (!persona) throw notFound();
  const startDate = text(body.start_date);
  if (!/^\d{4,}-\d\d-\d\d$/.test(startDate)) throw new Refusal(400, "Choose a story start date.");

  // The scenario's title fills both title and scenario_name. updateRp can later rename the RP
  // without changing scenario_name.
  const rp = await sql.row<{ id: string }>(
    `insert into rps (user_id, title, scenario_id, scenario_name, persona_id, persona_name, idempotency_key)
     values ($1, $2, $3, $2, $4, $5, $6) returning id`,
    [member.id, scenario.title, scenario.id, persona.id, persona.name, key],
  );
  if (!rp) throw notFound();
  await writeDocument(sql, rp.id, "scene", sceneOf(scenario, persona, startDate));
  await writeDocument(sql, rp.id, "world_bible", await worldOf(call, scenario));
  const opening = text(scenario.payload.opening_message).trim();
  if (opening) await appendMessage(sql, { rp_id: rp.id, user_id: member.id, role: "assistant", content: opening });
  return { rp_id: rp.id };
}

/**
 * The fallbacks use || and not ??, so an empty text also gives way to the next source.
 */
function sceneOf({ summary, payload, image_url }: Creation, persona: Persona, startDate: string): Fields {
  return {
    // Only the persona's: the characters of the cast have their own.
    portraits: persona.image_url ? { [persona.id]: persona.image_url } : {},
    description: text(payload.scenario_description) || summary,
    image_url: text(payload.scenario_image_url) || text(payload.image_url) || image_url,
    date: { mode: "Set a date", era: startDate },
    present: presentAtFirst(payload),
  };
}

/** Whom the scenario names for its first scene, or else its whole cast. */
function presentAtFirst({ profile, cast_character_ids }: Fields): unknown[] {
  const named = list(record(record(profile).starting_scene).present_cast);
  return named.length > 0 ? named : list(cast_character_ids);
}

/**
 * Starts with the rows of the scenario's profile under each key, then appends the cast to
 * "characters". An id that can't be used or belongs to another type of creation is skipped without
 * an error. The characters are loaded one after the other, which keeps them in the order of the
 * cast.
 */
async function worldOf({ sql, member }: Call, { payload }: Creation): Promise<Fields> {
  const profile = record(payload.profile);
  const world = new Map<string, Fields[]>(BIBLE_KEYS.map((key) => [key, rowsOf(profile[key]).map(entryOf)]));
  for (const id of list(payload.cast_character_ids)) {
    const character = await usableCreation(sql, id, member?.id ?? "");
    if (character?.item_type === "character") world.get("characters")?.push(castMember(character));
  }
  return Object.fromEntries(world);
}

/** Scenario pages save a list, one record, or plain text. */
function rowsOf(value: unknown): Fields[] {
  // Plain text becomes one row with details, and blank text gives no row. Entries of a list that
  // aren't records are dropped.
  if (typeof value === "string") return value.trim() ? [{ details: value }] : [];
  return Array.isArray(value) ? value.filter(isRecord) : isRecord(value) ? [value] : [];
}

/** A scenario contains texts such as "The lamp room — a hundred steps up". The World Bible also needs a title. */
function entryOf({ details, ...row }: Fields): Fields {
  // The example above gets the title "The lamp room" and keeps the whole text as its description.
  // Without a dash, the whole text is also the title. An existing title or name goes first.
  const description = text(details) || text(row.description);
  const title = text(row.title) || text(row.name) || (description.split(" — ")[0] ?? "");
  return { ...row, title, description };
}

/**
 * Gives a library character the shape of a World Bible row. The profile is the payload's fields if
 * they are a record, or else the whole payload.
 */
function castMember({ id, title, summary, payload, image_url }: Creation): Fields {
  return {
    id,
    stable_key: `library:${id}`,
    content_id: id,
    linked_character_id: id,
    name: title,
    description: summary,
    character_profile: isRecord(payload.fields) ? payload.fields : payload,
    image_url: text(payload.image_url) || text(payload.cover_url) || image_url,
    source_kind: "User-created",
    authorship: "manual",
    canon_status: "confirmed",
  };
}
