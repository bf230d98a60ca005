import { type Fields, isRecord, textOf, wordOf } from "../../kit/read";

/** What a scenario has several of (places, events, secrets, rules) is known by its id, however it was written. */
export interface ScenarioEntry extends Fields {
  id: string;
}

/**
 * Reads the entries of a list, some of which were once plain text or had no id. They get the same id at every reading,
 * until the list is stored with it.
 */
export const readEntries = <Entry extends ScenarioEntry>(
  list: unknown,
  fromText: (text: string) => Fields,
  read: (entry: ScenarioEntry) => Entry,
): Entry[] =>
  (Array.isArray(list) ? list : []).map((given: unknown, at) => {
    const entry = isRecord(given) ? given : fromText(wordOf(given));
    return read({ ...entry, id: wordOf(entry.id) || textOf(entry.stable_key) || `saved-${at}` });
  });

/** The first of these that says something, without the blanks around it. */
export const firstText = (...values: unknown[]): string =>
  values.map((value) => wordOf(value).trim()).find(Boolean) ?? "";

/** The entry without those of its older fields whose words stand in `now`. What else they say stays. */
export const withoutMoved = (entry: ScenarioEntry, older: readonly string[], now: readonly string[]): ScenarioEntry => {
  const said = now.filter(Boolean);
  const isMoved = (name: string, value: unknown) => older.includes(name) && said.includes(wordOf(value).trim());
  return {
    ...Object.fromEntries(Object.entries(entry).filter(([name, value]) => !isMoved(name, value))),
    id: entry.id,
  };
};

/** The stored choice when it is one of these. */
export const choiceIn = <Key extends string>(choices: Record<Key, string>, value: unknown, otherwise: Key): Key =>
  typeof value === "string" && Object.hasOwn(choices, value) ? (value as Key) : otherwise;

const LONGEST = 1400;

/** An entry as the scenario's profile has it, from where a story takes it. */
export const profileEntry = (list: string, id: string, details: string, more: Fields = {}): Fields => ({
  stable_key: `scenario:${list}:${id}`,
  details: details.slice(0, LONGEST),
  source: "creator_manual",
  ...more,
  provenance: { source: "manual_creator", urls: [] },
});
