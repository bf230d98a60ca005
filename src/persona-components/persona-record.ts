import { type Changes, changesBetween, withChanges } from "../creators/shared/changes";
import { changesOf, type Entry } from "../creators/shared/entry-form";
import { isFilled } from "../creators/shared/same-words";
import type { LocalPersona, PersonaId } from "../device/personas";
import { valueAt } from "../kit/places";
import { type Fields, isRecord, recordOf, textOf, textsOf, wordOf } from "../kit/read";

/*
 * From a persona as the device keeps it to the data that the creator's steps fill in, and back. They call some facts by
 * different names, which only this file has to know. The row of the service is `backend/transport/persona-row.ts`.
 */

/** The places of one fact, that of the kept persona first. A change made anywhere reaches them all. */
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

/** A form's entry that minds every place of its fact. */
export function inAllPlaces<Kind extends Entry>(entry: Kind): Kind {
  const places = SAME_FACT.find((each) => each.includes(entry.path));
  return places ? { ...entry, also: places.filter((place) => place !== entry.path) } : entry;
}

/** What a persona has lived on this device is no matter of the creator, and a new persona never inherits it. */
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
/** The pages write the facts at their first place only, so what stands under these names can be older. */
const COPIES = SAME_FACT.flatMap(([, ...others]) => others.filter(isCopy));

/** A kept persona as the steps know it, without its picture. */
export const stepData = (persona: LocalPersona): Fields =>
  inSync(without(persona, [...NOT_ENTERED, ...PICTURES, ...COPIES]));

/** All that can be changed of a persona. */
export const saidOf = (persona: LocalPersona): Fields => ({ ...stepData(persona), image: persona.image });

/**
 * What a step has entered under its own name stands under the persona's too. The profile has words of its own, which
 * another form may have written: it only gets what it lacks, and lends what nobody has said elsewhere.
 */
export const inSync = (data: Fields): Fields =>
  SAME_FACT.reduce((all, [first, ...others]) => {
    const copies = others.filter(isCopy);
    const said = [...copies, first, ...others].map((place) => valueAt(all, place)).filter(isFilled);
    const value = said.find((each) => isCutOff(said[0], each)) ?? said[0];
    if (value === undefined) return all;
    const open = [first, ...others].filter((place) => isCopy(place) || !isFilled(valueAt(all, place)));
    return withChanges(all, new Map(open.map((place) => [place, value])));
  }, data);

/** The simple steps once kept no more than this of a text, also when nobody had touched it. */
const ONCE_KEPT = 500;
const isCutOff = (text: unknown, whole: unknown): boolean =>
  typeof text === "string" &&
  typeof whole === "string" &&
  text.length >= ONCE_KEPT &&
  text !== whole &&
  whole.startsWith(text);

/** What a draft says otherwise than the persona, in all places of each fact. Pictures lie elsewhere. */
export function changedFrom(persona: LocalPersona, draft: Fields): Changes {
  const before = stepData(persona);
  const after = inSync(without(draft, [...NOT_ENTERED, ...PICTURES]));
  return new Map(
    [...changesBetween(before, after)]
      .filter(([path, value]) => isFilled(value) || isFilled(valueAt(before, path)))
      .flatMap(([path, value]) => [...changesOf(inAllPlaces({ path }), value)]),
  );
}

/** The data with the words that the member has changed: of the profile field by field, all else whole. */
export function withWords(data: Fields, { profile, ...words }: Fields): Fields {
  if (!isRecord(profile)) return { ...data, ...words };
  const older = recordOf(data.profile);
  const groups = Object.entries(profile).map(([name, group]) => [
    name,
    isRecord(group) ? { ...recordOf(older[name]), ...group } : group,
  ]);
  return { ...data, ...words, profile: { ...older, ...Object.fromEntries(groups) } };
}

/** The persona that the steps' data describe. */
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
  age: wordOf(data.age),
  image: given.image,
  favorite: false,
  portrait: typeof data.portrait === "number" ? data.portrait : 1,
  creationMode: given.mode || "simple",
  created: given.created,
  updated: given.updated,
});

const without = (fields: Fields, names: readonly string[]): Fields =>
  Object.fromEntries(Object.entries(fields).filter(([name]) => !names.includes(name)));
