import { type Fields, isRecord, wordOf } from "../../kit/read";

/** The ids that people have now, by those that something written earlier has for them. */
export type PeopleIds = ReadonlyMap<string, string>;

/** Of those in a device's library who were saved since they were made there. */
export const savedSince = (library: readonly Fields[]): PeopleIds =>
  new Map(
    library.flatMap(({ id, formerId }) => (formerId === undefined ? [] : [[wordOf(formerId), wordOf(id)] as const])),
  );

type Renamed = (id: unknown) => unknown;

/**
 * A scenario, or any part of one, with these ids in every field that names people. Its texts stay as they are written.
 */
export const withIds = <Value>(value: Value, ids: PeopleIds): Value =>
  renamed(value, (id) => ids.get(wordOf(id)) ?? id) as Value;

function renamed(value: unknown, now: Renamed): unknown {
  if (Array.isArray(value)) return value.map((each: unknown) => renamed(each, now));
  if (!isRecord(value)) return value;
  return Object.fromEntries(
    Object.entries(value).map(([name, held]) => [name, (NAMING.get(name) ?? renamed)(held, now)]),
  );
}

const somebody: typeof renamed = (held, now) => (typeof held === "object" ? renamed(held, now) : now(held));

/** Somebody may have stood there under both of their ids. */
const people: typeof renamed = (held, now) => (Array.isArray(held) ? [...new Set(held.map(personIn(now)))] : held);

const personIn = (now: Renamed) => (each: unknown) => (isRecord(each) ? { ...each, id: now(each.id) } : now(each));

/** What is said of each person stands under their id. What was written under the present one counts more. */
function eachPerson(held: unknown, now: Renamed): unknown {
  if (!isRecord(held)) return held;
  const said: Fields = {};
  for (const [id, words] of Object.entries(held)) {
    const own = wordOf(now(id));
    if (!said[own] || own === id) said[own] = words || (said[own] ?? words);
  }
  return said;
}

/**
 * Every field that names people needs its place here. Older versions and the scenario's profile have names of their own
 * for the same.
 */
const NAMING = new Map<string, typeof renamed>([
  ...["leadId", "a", "b", "ownerId", "owner_character_id"].map((name) => [name, somebody] as const),
  ...["roles", "positions"].map((name) => [name, eachPerson] as const),
  ...[
    ...["cast", "selected", "cast_character_ids", "secondaryIds", "key_characters", "presentCast", "present_cast"],
    ...["knownBy", "known_by_ids", "knowledgeCharacterIds", "knowledge_character_ids"],
    ...["linkedCharacterIds", "linked_character_ids", "associatedCharacterIds", "associated_character_ids"],
  ].map((name) => [name, people] as const),
]);
