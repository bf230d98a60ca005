import { type Fields, isRecord, looseTextOf } from "../../kit/read";

/** Maps ids under which people may still be stored to their present ids. */
export type PeopleIds = ReadonlyMap<string, string>;

/** For characters in the library who got a new id when they were saved. */
export const idsAfterSave = (library: readonly Fields[]): PeopleIds =>
  new Map(
    library.flatMap(({ id, formerId }) =>
      formerId === undefined ? [] : [[looseTextOf(formerId), looseTextOf(id)] as const],
    ),
  );

type PresentId = (id: unknown) => unknown;

/**
 * Returns a scenario, or any part of one, with the present ids in every field that refers to people. Texts stay as they
 * are.
 */
export const withIds = <Value>(value: Value, ids: PeopleIds): Value =>
  replaceIds(value, (id) => ids.get(looseTextOf(id)) ?? id) as Value;

function replaceIds(value: unknown, presentId: PresentId): unknown {
  if (Array.isArray(value)) return value.map((each: unknown) => replaceIds(each, presentId));
  if (!isRecord(value)) return value;
  return Object.fromEntries(
    Object.entries(value).map(([name, held]) => [name, (PEOPLE_FIELDS.get(name) ?? replaceIds)(held, presentId)]),
  );
}

const replaceOneId: typeof replaceIds = (held, presentId) =>
  typeof held === "object" ? replaceIds(held, presentId) : presentId(held);

/** A list may have the same person under both ids. */
const replaceIdList: typeof replaceIds = (held, presentId) =>
  Array.isArray(held) ? [...new Set(held.map(replaceIdIn(presentId)))] : held;

const replaceIdIn = (presentId: PresentId) => (each: unknown) =>
  isRecord(each) ? { ...each, id: presentId(each.id) } : presentId(each);

/** For records that hold a text for each person's id. Where a person has two, the one under the present id wins. */
function replaceIdKeys(held: unknown, presentId: PresentId): unknown {
  if (!isRecord(held)) return held;
  const texts: Fields = {};
  for (const [id, words] of Object.entries(held)) {
    const own = looseTextOf(presentId(id));
    if (!texts[own] || own === id) texts[own] = words || (texts[own] ?? words);
  }
  return texts;
}

/**
 * Every field that refers to people must be listed here, including the names that older versions and the scenario's
 * profile use for it.
 */
const PEOPLE_FIELDS = new Map<string, typeof replaceIds>([
  ...["leadId", "a", "b", "ownerId", "owner_character_id"].map((name) => [name, replaceOneId] as const),
  ...["roles", "positions"].map((name) => [name, replaceIdKeys] as const),
  ...[
    ...["cast", "selected", "cast_character_ids", "secondaryIds", "key_characters", "presentCast", "present_cast"],
    ...["knownBy", "known_by_ids", "knowledgeCharacterIds", "knowledge_character_ids"],
    ...["linkedCharacterIds", "linked_character_ids", "associatedCharacterIds", "associated_character_ids"],
  ].map((name) => [name, replaceIdList] as const),
]);
