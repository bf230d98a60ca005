/*
 * Finds the icon for a form field from the label that members read. The label is reduced to plain
 * lower-case words, looked up among the exceptions, and otherwise turned into a key by joining the
 * words with underscores. Only keys that `isIconKey` accepts are returned, so an unknown label
 * gives null and no wrong picture.
 */
import type { Markup } from "../../kit/html";
import type { IconKey } from "./keys";
import { isIconKey } from "./picture";
import { icon } from "./registry";

/** The icon beside a field's label, or null if the approved set has none for it. */
export function fieldIcon(label: string): Markup | null {
  const key = fieldIconKey(label);
  return key && icon(key);
}

/** Most icons are named like their field. `OTHER_NAMES` has the others. */
export function fieldIconKey(label: string): IconKey | null {
  // Every run of other characters becomes one blank, digits and accented letters included. "Role /
  // Archetype" becomes "role archetype", and "Don't" becomes "don t".
  const words = label
    .toLowerCase()
    .replace(/[^a-z]+/g, " ")
    .trim();
  // The exceptions come first, so they win even where an icon has the field's own name. "Favourite
  // foods" isn't among them and becomes `favourite_foods`.
  const key = OTHER_NAMES.get(words) ?? words.replaceAll(" ", "_");
  return isIconKey(key) ? key : null;
}

/**
 * The names on the left must be in the reduced form: lower case, single blanks, no punctuation.
 * Any other spelling is never found, which is why one entry says "don t". Both "favorite" and
 * "favourite" spellings lead to the same icons.
 */
const OTHER_NAMES: ReadonlyMap<string, IconKey> = new Map<string, IconKey>([
  ["full name", "name"],
  ["persona name", "name"],
  ["character name", "name"],
  ["aliases", "aliases_nicknames"],
  ["nicknames", "aliases_nicknames"],
  ["description", "short_description"],
  ["role archetype", "role"],
  ["occupation role", "role"],
  ["date of birth", "birthday"],
  ["place of birth", "birthplace"],
  ["languages", "languages_spoken"],
  ["sexual orientation", "sexuality"],
  ["full appearance description", "person_appearance"],
  ["appearance", "person_appearance"],
  ["body type", "build_body_type"],
  ["build", "build_body_type"],
  ["body type build", "build_body_type"],
  ["clothing style", "style"],
  ["scent", "signature_scent"],
  ["strengths", "strength"],
  ["personal boundaries", "boundaries"],
  ["when hurt", "hurt_style"],
  ["love affection", "love_style"],
  ["daily routines", "routine"],
  ["important possessions", "possessions"],
  ["favorite foods", "favourite_foods"],
  ["favorite music", "favourite_music"],
  ["favorite drinks", "favourite_drinks"],
  ["favorite books", "favourite_books"],
  ["favorite films", "favourite_films"],
  ["favourite movies", "favourite_films"],
  ["full bio", "backstory"],
  ["life history", "backstory"],
  ["relationship status", "current_relationships"],
  ["defining events", "defining_moments"],
  ["home", "home_residence"],
  ["routines", "routine"],
  ["finances", "finances_personal"],
  ["belongings", "possessions"],
  ["powers and abilities", "powers_abilities"],
  ["rivals", "rivals_conflicts"],
  ["rivals and conflicts", "rivals_conflicts"],
  ["what they don t know", "what_they_do_not_know"],
  ["discovery tags", "tags"],
  ["notes", "additional_notes"],
  ["current world state", "current_state"],
  ["initial situation", "opening_message"],
]);
