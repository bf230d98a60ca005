/*
 * Turns a persona's data into titled sections of rows, with the step where each can be changed.
 * `reviewOf` puts three fixed sections first, then one for each profile group that still has rows.
 * On the way, `withoutShown` drops facts that the fixed sections repeat, and `stepOfGroup` finds
 * the group's advanced step. Rows that belong to another step or to the simple way get their own
 * `at` from `rowsAt`.
 */
import { SHEET_STEPS } from "../../creators/shared/person-sheet";
import { type RecordRow, rowsOf } from "../../creators/shared/record-rows";
import { sameJson } from "../../kit/json";
import { labelFromKey } from "../../kit/label-from-key";
import { type Fields, recordOf } from "../../kit/read";
import { GENDERS, labelOf, ROLES } from "../steps/options";
import type { Route } from "./routes";

/** A part of the review, with the advanced step in which it can be changed. */
export interface ReviewSection {
  title: string;
  step: number;
  rows: ReviewRow[];
}

export interface ReviewRow extends RecordRow {
  /** The step where it can be changed, when that isn't the section's own. */
  at?: Route;
}

/** Older personas have these names for groups of the sheet. */
const OLDER_GROUPS: Record<string, string> = {
  personality: "personality_profile",
  rp_behaviour: "rp_behavior",
  skills: "knowledge_skills",
};
const LORE_STEP = 5;

/**
 * An older name is translated first, so "skills" is looked up as "knowledge_skills". The result is
 * the index of the first entry of `SHEET_STEPS` with that group, or 5 if there is none.
 */
function stepOfGroup(key: string): number {
  const group = Object.hasOwn(OLDER_GROUPS, key) ? OLDER_GROUPS[key] : key;
  const step = SHEET_STEPS.findIndex((groups) => groups.some((each) => each === group));
  return step < 0 ? LORE_STEP : step;
}

/** Facts of the profile that the first sections already show under these names. */
const SHOWN_ABOVE: Record<string, string> = {
  "identity.age": "age",
  "identity.gender": "gender",
  "identity.pronouns": "pronouns",
  "personality_profile.traits": "traits",
  "life_history.background": "backstory",
};

/**
 * A fact is dropped if its value equals the one shown above. With "30" in `data.age`, an
 * `identity.age` of "30" goes, but "31" stays visible.
 */
const withoutShown = (data: Fields, key: string, group: unknown): Fields =>
  Object.fromEntries(
    Object.entries(recordOf(group)).filter(
      ([name, value]) => !sameJson(value, data[SHOWN_ABOVE[`${key}.${name}`] ?? ""]),
    ),
  );

export function reviewOf(data: Fields): ReviewSection[] {
  // Groups without rows get no section. The sort is stable, so groups of the same step keep their
  // order from the profile.
  const groups = Object.entries(recordOf(data.profile))
    .map(([key, group]) => ({
      title: labelFromKey(key),
      step: stepOfGroup(key),
      rows: rowsOf(withoutShown(data, key, group)),
    }))
    .filter(({ rows }) => rows.length > 0)
    .sort((one, other) => one.step - other.step);
  return [
    {
      title: "Basic Info",
      step: 0,
      rows: [
        ...rowsOf({ Name: data.name }),
        ...rowsAt("simple", 0, {
          "Short Description": data.description,
          "Role / Archetype": optionLabel(ROLES, data.role),
        }),
        ...rowsOf({ Age: data.age, Gender: optionLabel(GENDERS, data.gender), Pronouns: data.pronouns }),
        ...rowsAt("simple", 0, { Tags: data.tags }),
      ],
    },
    {
      title: "Appearance",
      step: 1,
      rows: [...rowsOf({ Appearance: data.appearance }), ...rowsAt("simple", 1, { Style: data.style })],
    },
    {
      title: "Personality & Background",
      step: 2,
      rows: [
        ...rowsOf({ "Personality Traits": data.traits }),
        ...rowsAt("advanced", 3, { Backstory: data.backstory }),
        ...rowsAt("simple", 2, { "Additional Notes": data.notes }),
      ],
    },
    ...groups,
  ];
}

const rowsAt = (mode: Route["mode"], step: number, fields: Fields): ReviewRow[] =>
  rowsOf(fields).map((row) => ({ ...row, at: { mode, step } }));

const optionLabel = (choices: typeof ROLES, value: unknown): unknown =>
  typeof value === "string" ? labelOf(choices, value) : value;
