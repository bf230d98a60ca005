import { type Fields, isRecord, looseTextOf, textOf } from "../../kit/read";

/** An entry of one of a scenario's lists: places, events, secrets, rules. */
export interface ScenarioEntry extends Fields {
  id: string;
}

/**
 * Reads the entries of a list. Older ones can be plain text or have no id. They get an id that is the same at every
 * reading, until the list is stored with it.
 */
export const readEntries = <Entry extends ScenarioEntry>(
  list: unknown,
  fromText: (text: string) => Fields,
  read: (entry: ScenarioEntry) => Entry,
): Entry[] =>
  (Array.isArray(list) ? list : []).map((given: unknown, at) => {
    const entry = isRecord(given) ? given : fromText(looseTextOf(given));
    return read({ ...entry, id: looseTextOf(entry.id) || textOf(entry.stable_key) || `saved-${at}` });
  });

/** The first text that isn't blank, trimmed. */
export const firstText = (...values: unknown[]): string =>
  values.map((value) => looseTextOf(value).trim()).find(Boolean) ?? "";

/** Drops older fields whose text is now in one of the present fields. An older field with any other text stays. */
export const withoutMoved = (entry: ScenarioEntry, older: readonly string[], now: readonly string[]): ScenarioEntry => {
  const filled = now.filter(Boolean);
  const isMoved = (name: string, value: unknown) => older.includes(name) && filled.includes(looseTextOf(value).trim());
  return {
    ...Object.fromEntries(Object.entries(entry).filter(([name, value]) => !isMoved(name, value))),
    id: entry.id,
  };
};

/** The stored value if it is one of the choices. */
export const choiceIn = <Key extends string>(choices: Record<Key, string>, value: unknown, otherwise: Key): Key =>
  typeof value === "string" && Object.hasOwn(choices, value) ? (value as Key) : otherwise;

const MAX_LENGTH = 1400;

/** An entry in the form that the scenario's profile has for it, which stories take over. */
export const profileEntry = (list: string, id: string, details: string, more: Fields = {}): Fields => ({
  stable_key: `scenario:${list}:${id}`,
  details: details.slice(0, MAX_LENGTH),
  source: "creator_manual",
  ...more,
  provenance: { source: "manual_creator", urls: [] },
});
