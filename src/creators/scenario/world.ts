/*
 * Reads the world of a scenario from its draft or its profile, and writes it back into the profile
 * as entries with a summary. `readWorldSetup` and `worldProfile` both go through `WORLD_TEXTS` and
 * `WORLD_LISTS`, so the two directions cover the same names. Single entries are read by
 * `readWorldEntry`, which also accepts older field names, and put into words by `summaryOf`.
 */
import { type Fields, isRecord, looseTextOf, recordOf, textOf } from "../../kit/read";
import type { BibleKey } from "../../service/world-bible";
import { firstText, profileEntry, readEntries, type ScenarioEntry, withoutMoved } from "./entries";
import type { Scenario } from "./record";
import { idsIn, type People } from "./sheets";

/** What is true of the scenario's world, whatever happens in it. */
export interface WorldSetup extends Fields, Record<WorldText, string>, Record<WorldList, readonly WorldEntry[]> {}

/** Each text goes into the World Bible category of the same name. A name without a category doesn't compile. */
export const WORLD_TEXTS = [
  "history_backstory",
  "current_state",
  "physical_continuity",
] as const satisfies readonly BibleKey[];
export type WorldText = (typeof WORLD_TEXTS)[number];

export const WORLD_LISTS = [
  "locations",
  "groups_factions",
  "important_objects",
  "world_rules",
] as const satisfies readonly BibleKey[];
/**
 * Follows from the list above, so a name added there also becomes a required field of
 * `WorldSetup`.
 */
export type WorldList = (typeof WORLD_LISTS)[number];

/** A place, a group, an object or a rule. Only places use the fields after `linkedCharacterIds`. */
export interface WorldEntry extends ScenarioEntry {
  name: string;
  details: string;
  linkedCharacterIds: readonly string[];
  placeType: string;
  district: string;
  access: string;
  /**
   * Empty when nobody owns the place; the profile then gets null.
   */
  ownerId: string;
  associatedCharacterIds: readonly string[];
  interior: string;
  storyUse: string;
}

/** A draft without a world takes it from its profile. */
export function readWorldSetup(value: unknown, profile: Fields): WorldSetup {
  const setup = recordOf(value);
  // Unlike the lists below, an empty text also falls back to the profile. A cleared text stays
  // cleared because `worldProfile` writes an empty list for it.
  const texts = WORLD_TEXTS.map((key) => [key, textOf(setup[key]) || profileText(profile[key])]);
  // A stored list wins even when empty, so removed entries don't return from the profile.
  const lists = WORLD_LISTS.map((key) => [
    key,
    readEntries(Array.isArray(setup[key]) ? setup[key] : profile[key], (name) => ({ name }), readWorldEntry),
  ]);
  return { ...setup, ...Object.fromEntries([...texts, ...lists]) };
}

/**
 * Joins several entries into one text with a line for each, and skips blank ones. `[{ details:
 * "The flood." }, "Low tide."]` becomes two lines.
 */
function profileText(value: unknown): string {
  if (!Array.isArray(value)) return textOf(value);
  const texts = value.map((entry: unknown) =>
    isRecord(entry) ? firstText(entry.details, entry.text, entry.name) : textOf(entry),
  );
  return texts.filter((text) => text.trim()).join("\n");
}

/**
 * An entry with nothing but details gets them as its name too. The spread keeps fields that aren't
 * read here, and the ids are also accepted in their older spelling with underscores.
 */
export function readWorldEntry(entry: ScenarioEntry): WorldEntry {
  const name = firstText(entry.name, entry.title, entry.details);
  const details = firstText(entry.details, entry.description, entry.notes);
  return {
    ...withoutMoved(entry, ["title", "description", "notes"], [name, details]),
    name,
    details,
    linkedCharacterIds: idsIn(entry.linkedCharacterIds ?? entry.linked_character_ids),
    placeType: textOf(entry.placeType),
    district: textOf(entry.district),
    access: textOf(entry.access),
    ownerId: looseTextOf(entry.ownerId ?? entry.owner_character_id),
    associatedCharacterIds: idsIn(entry.associatedCharacterIds ?? entry.associated_character_ids),
    interior: textOf(entry.interior),
    storyUse: textOf(entry.storyUse),
  };
}

export function worldProfile({ worldSetup }: Scenario, people: People): Fields {
  const texts = WORLD_TEXTS.map((key) => {
    const text = worldSetup[key].trim();
    // Sets the text after `profileEntry` has run, so it goes in as typed, apart from spaces at the
    // ends. An empty text gives an empty list, not an entry without words.
    return [key, text ? [{ ...profileEntry(key, "manual", ""), details: text }] : []];
  });
  const lists = WORLD_LISTS.map((key) => [
    key,
    worldSetup[key].map((entry) =>
      profileEntry(key, entry.id, summaryOf(key, entry, people), {
        owner_character_id: entry.ownerId || null,
        associated_character_ids: entry.associatedCharacterIds,
        linked_character_ids: entry.linkedCharacterIds,
      }),
    ),
  ]);
  return Object.fromEntries([...texts, ...lists]);
}

/**
 * Other lists give "Bell — Cracked.", or the name alone. A place named Pier with the type
 * "Workplace" and the details "Rotten." gives "Pier · Type: Workplace · Rotten.", as empty parts
 * drop out with their labels.
 */
function summaryOf(list: WorldList, entry: WorldEntry, people: People): string {
  const { name, details, ownerId } = entry;
  if (list !== "locations") return details ? `${name} — ${details}` : name;
  // An owner outside the cast isn't mentioned. One in the cast whose sheet or name is missing
  // appears as "linked character".
  const owner = people.cast.includes(ownerId) ? people.sheet(ownerId)?.name || "linked character" : "";
  const labelled = (label: string, text: string) => text && `${label}: ${text}`;
  return [
    name,
    labelled("Type", entry.placeType),
    labelled("Area", entry.district),
    labelled("Associated owner", owner),
    labelled("Access", entry.access),
    details,
    labelled("Interior", entry.interior),
    labelled("Story use", entry.storyUse),
  ]
    .filter(Boolean)
    .join(" · ");
}
