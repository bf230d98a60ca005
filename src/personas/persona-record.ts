import { type Changes, changesBetween, withChanges } from "../creators/shared/changes";
import { changesOf, type FormField } from "../creators/shared/record-form";
import { isFilled } from "../creators/shared/same-words";
import type { LocalPersona, PersonaId } from "../device/personas";
import { valueAt } from "../kit/field-paths";
import { type Fields, isRecord, looseTextOf, recordOf, textOf, textsOf } from "../kit/read";

/*
 * Converts a stored persona to the data that the creator's steps fill in, and back. They have different names for some
 * facts, which only this file needs to know. The service's row is in `backend/transport/persona-row.ts`.
 */

/** The places where each fact is stored. The first is the persona's own. Every change is written to all of them. */
const SAME_FACT: readonly (readonly [string, ...string[]])[] = [
  ["description", "shortDescription"],
  ["notes", "additionalNotes"],
  ["traits", "personalityTraits", "profile.personality_profile.traits"],
  ["age", "age_text", "profile.identity.age"],
  ["gender", "profile.identity.gender"],
  ["pronouns", "profile.identity.pronouns"],
  ["occupation", "profile.identity.occupation"],
  ["backstory", "profile.life_history.background"],
];

/** A form's entry that reads and writes all places of its fact. */
export function inAllPlaces<Kind extends FormField>(entry: Kind): Kind {
  const places = SAME_FACT.find((each) => each.includes(entry.path));
  return places ? { ...entry, also: places.filter((place) => place !== entry.path) } : entry;
}

/** Fields that the creator doesn't edit, and that a new persona doesn't take over from another. */
const NOT_ENTERED = [
  "id",
  "formerId",
  "created",
  "updated",
  "favorite",
  "preferences",
  "lastUsed",
  "recentRps",
  "relatedSetup",
  "over",
  "hasOwnNotes",
  "pageTexts",
];
const PICTURES = ["image", "image_url", "imageUrl", "imageFile", "imageRemoved"];
const isCopy = (place: string): boolean => !place.includes(".");
/** The pages only write to the first place of a fact, so the copies under these names can be outdated. */
const COPIES = SAME_FACT.flatMap(([, ...others]) => others.filter(isCopy));

/** A stored persona as the steps' data, without the picture. */
export const stepData = (persona: LocalPersona): Fields =>
  alignFacts(without(persona, [...NOT_ENTERED, ...PICTURES, ...COPIES]));

/** Everything about a persona that can be edited. */
export const editableFields = (persona: LocalPersona): Fields => ({ ...stepData(persona), image: persona.image });

/**
 * Gives a fact the same value in all of its places. The name that a step uses counts first. The profile counts last and
 * keeps its own value, since another form may have written it.
 */
export const alignFacts = (data: Fields): Fields =>
  SAME_FACT.reduce((all, [first, ...others]) => {
    const copies = others.filter(isCopy);
    const values = [...copies, first, ...others].map((place) => valueAt(all, place)).filter(isFilled);
    const value = values.find((each) => isCutOff(values[0], each)) ?? values[0];
    if (value === undefined) return all;
    const open = [first, ...others].filter((place) => isCopy(place) || !isFilled(valueAt(all, place)));
    return withChanges(all, new Map(open.map((place) => [place, value])));
  }, data);

/** Older simple steps cut texts off at this length, even if nobody had edited them. */
const OLD_TEXT_LIMIT = 500;
const isCutOff = (text: unknown, whole: unknown): boolean =>
  typeof text === "string" &&
  typeof whole === "string" &&
  text.length >= OLD_TEXT_LIMIT &&
  text !== whole &&
  whole.startsWith(text);

/** What a draft says differently from the persona, for all places of each fact. Pictures are kept elsewhere. */
export function changedFrom(persona: LocalPersona, draft: Fields): Changes {
  const before = stepData(persona);
  const after = alignFacts(without(draft, [...NOT_ENTERED, ...PICTURES]));
  return new Map(
    [...changesBetween(before, after)]
      .filter(([path, value]) => isFilled(value) || isFilled(valueAt(before, path)))
      .flatMap(([path, value]) => [...changesOf(inAllPlaces({ path }), value)]),
  );
}

/** Puts the member's changed words into the data. In the profile only the changed fields are replaced. */
export function withEdits(data: Fields, { profile, ...words }: Fields): Fields {
  if (!isRecord(profile)) return { ...data, ...words };
  const older = recordOf(data.profile);
  const groups = Object.entries(profile).map(([name, group]) => [
    name,
    isRecord(group) ? { ...recordOf(older[name]), ...group } : group,
  ]);
  return { ...data, ...words, profile: { ...older, ...Object.fromEntries(groups) } };
}

/** The persona that the steps' data describes. */
export const personaOf = (
  data: Fields,
  given: { id: PersonaId; image: string; mode: string; created: string; updated: string },
): LocalPersona => ({
  ...without(data, PICTURES),
  id: given.id,
  name: textOf(data.name).trim(),
  description: textOf(data.description),
  tags: textsOf(data.tags),
  traits: textsOf(data.traits),
  backstory: textOf(data.backstory),
  notes: textOf(data.notes),
  age: looseTextOf(data.age),
  image: given.image,
  favorite: false,
  portrait: typeof data.portrait === "number" ? data.portrait : 1,
  creationMode: given.mode || "simple",
  created: given.created,
  updated: given.updated,
});

const without = (fields: Fields, names: readonly string[]): Fields =>
  Object.fromEntries(Object.entries(fields).filter(([name]) => !names.includes(name)));
