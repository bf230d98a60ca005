/*
 * Turns the draft's data into titled sections of label and text for reading over. Three fixed
 * sections come first, then the groups of the profile in the order of their steps. `rowsOf` and
 * `rowsOfField` call each other to flatten nested values, carrying the path along as a label.
 */
import { type Fields, isRecord } from "../../kit/read";
import { GENDERS, labelOf, ROLES } from "../steps/options";
import { profileOf } from "./draft";

/** All that was entered, in the order in which the member reads it over before saving. */
export interface ReviewSection {
  title: string;
  /** The advanced step in which it can be changed. */
  step: number;
  /**
   * Can be empty in the three fixed sections; profile groups without rows are left out.
   */
  rows: ReviewRow[];
}

export interface ReviewRow {
  label: string;
  text: string;
}

/** The profile's groups with their steps, in the order of the steps. */
const STEP_OF_GROUP = new Map([
  ["identity", 0],
  ["appearance", 1],
  ["personality", 2],
  ["personality_profile", 2],
  ["preferences", 2],
  ["relationships", 3],
  ["life_history", 3],
  ["current_life", 3],
  ["rp_behaviour", 4],
  ["rp_behavior", 4],
  ["knowledge_skills", 4],
  ["skills", 4],
]);
/**
 * Also takes any group that the map above doesn't name.
 */
const LORE_STEP = 5;

/**
 * Sorting is stable, so groups of the same step keep the order they have in the data.
 */
export function reviewOf(data: Fields): ReviewSection[] {
  const groups = Object.entries(profileOf(data))
    .map(([key, group]) => ({ title: nameOf(key), step: STEP_OF_GROUP.get(key) ?? LORE_STEP, rows: rowsOf(group) }))
    .filter(({ rows }) => rows.length > 0)
    .sort((one, other) => one.step - other.step);
  return [
    {
      title: "Basic Info",
      step: 0,
      rows: rowsOf({
        Name: data.name,
        "Short Description": data.shortDescription || data.description,
        "Role / Archetype": labelled(ROLES, data.role),
        Age: data.age_text || data.age,
        Gender: labelled(GENDERS, data.gender),
        Pronouns: data.pronouns,
        Tags: data.tags,
      }),
    },
    { title: "Appearance", step: 1, rows: rowsOf({ Appearance: data.appearance, Style: data.style }) },
    {
      title: "Personality & Background",
      step: 2,
      rows: rowsOf({
        "Personality Traits": data.personalityTraits || data.traits,
        Backstory: data.backstory,
        "Additional Notes": data.additionalNotes || data.notes,
      }),
    },
    ...groups,
  ];
}

const labelled = (choices: typeof ROLES, value: unknown): unknown =>
  typeof value === "string" ? labelOf(choices, value) : value;

/** `life_history` reads Life History. */
const nameOf = (key: string): string =>
  key
    .replace(/([a-z])([A-Z])/g, "$1 $2")
    .replace(/[_-]+/g, " ")
    .replace(/(^|\s)\S/g, (letter) => letter.toUpperCase());

const rowsOf = (group: unknown, prefix = ""): ReviewRow[] =>
  isRecord(group) ? Object.entries(group).flatMap(([key, value]) => rowsOfField(nameOf(key), value, prefix)) : [];

/**
 * Under the prefix "Origin", a `home_town` gets the label "Origin · Home Town".
 */
function rowsOfField(name: string, value: unknown, prefix: string): ReviewRow[] {
  const label = prefix ? `${prefix} · ${name}` : name;
  // Only these count as not entered: a 0 is shown as "0" and false as "No".
  if (value === null || value === undefined || value === "") return [];
  if (isRecord(value)) return rowsOf(value, label);
  if (!Array.isArray(value))
    return [{ label, text: typeof value === "boolean" ? (value ? "Yes" : "No") : String(value) }];
  if (value.length === 0) return [];
  if (!value.some(isRecord)) return [{ label, text: value.join(", ") }];
  // Reached when at least one item is a record. `[{ name: "Ann" }, "", "Bo"]` under Friends gives
  // "Friends 1 · Name" and "Friends 3": numbers follow the position, so an empty item leaves a
  // gap. A plain item gets `prefix` and not `label`, since its name already holds "Friends".
  return value.flatMap((item, at) =>
    isRecord(item) ? rowsOf(item, `${label} ${at + 1}`) : rowsOfField(`${name} ${at + 1}`, item, prefix),
  );
}
