/*
 * Keeps the preferences of a story valid and turns them into defaults, save requests and words.
 * One table of cards holds the fields, their allowed values and their texts, and the functions
 * walk through it instead of naming the choice fields again. There are two ways to treat a bad
 * value: normalizing replaces it silently, which suits stored data, while setting a single
 * preference throws, which suits a member's input. The defaults are computed while the module
 * loads, so the table must come before them.
 */
import { type Fields, recordOf } from "../../../kit/read";

/** The preferences for how a story is told, and the table from which their screen is drawn. */

export const SCENE_FLOW_CATEGORY = "scene_flow";

/**
 * The choice fields are typed as plain strings; that they hold an allowed value is ensured by
 * normalizeFlow and not by the type.
 */
export interface SceneFlowPreferences {
  progression: string;
  initiative: string;
  pacing: number;
  environment: string;
  transitions: string;
  storyTime: string;
  /** This can't be changed: only the member plays their Persona. */
  personaAgency: "strict";
}

export interface SceneFlowSaveRequest {
  rpId: string;
  category: typeof SCENE_FLOW_CATEGORY;
  /**
   * Passed on exactly as the caller gave it, or null if there was none.
   */
  expectedRevision: unknown;
  preferences: SceneFlowPreferences;
  scope: "current_rp";
  origin: "user_setting";
  interruptRp: false;
}

export interface FlowCard {
  /**
   * The Persona rule is excluded, so no card can offer it as a setting.
   */
  field: Exclude<keyof SceneFlowPreferences, "personaAgency">;
  title: string;
  hint: string;
  footnote: string;
  icon: string;
  /** The value, its label in the list, and its meaning. Without choices the preference is a number from 0 to 100. */
  choices?: readonly (readonly [value: string, label: string, meaning: string])[];
}

/**
 * The order of the cards is their order on the screen. The order of the choices matters more: the
 * first one is the default and replaces unknown values, so moving another to the front changes the
 * result for everyone who has nothing stored. The first entry of a choice is what is stored and
 * has to stay stable, while label and meaning are only shown.
 */
export const CARDS: readonly FlowCard[] = [
  {
    field: "progression",
    title: "Story Progression",
    hint: "VESK follows the current scene, characters and established events.",
    footnote: "Maintains natural pacing across conversations, action and quieter moments.",
    icon: "story_progression",
    choices: [
      ["balanced", "Balanced (recommended)", "Balanced progression"],
      ["gentle", "Gentle", "Gentle progression"],
      ["dynamic", "Dynamic", "Dynamic progression"],
    ],
  },
  {
    field: "initiative",
    title: "Character Initiative",
    hint: "NPCs initiate conversations and act according to their personalities and circumstances.",
    footnote: "The Persona remains entirely under the user’s control.",
    icon: "character_initiative",
    choices: [
      ["enabled", "Enabled (recommended)", "NPCs can initiate naturally"],
      ["subtle", "Subtle", "NPC initiative is restrained"],
      ["disabled", "Disabled", "NPCs respond without proactive prompts"],
    ],
  },
  {
    field: "pacing",
    title: "Scene Pacing",
    hint: "Adjust how quickly the scene progresses.",
    footnote: "Changes narrative tempo, never forces a time skip or Persona action.",
    icon: "scene_pacing",
  },
  {
    field: "environment",
    title: "Environmental Activity",
    hint: "The world and setting continue naturally around the characters.",
    footnote: "Background actions and ambient events stay evidence-consistent.",
    icon: "environmental_activity",
    choices: [
      ["enabled", "Enabled (recommended)", "Natural world activity"],
      ["subtle", "Subtle", "Subtle ambience"],
      ["disabled", "Disabled", "Background activity minimized"],
    ],
  },
  {
    field: "transitions",
    title: "Scene Transitions",
    hint: "VESK follows location changes and story events without interrupting the RP.",
    footnote: "A change must be supported by the accepted story.",
    icon: "scene_transitions",
    choices: [
      ["automatic", "Automatic (recommended)", "Evidence-backed automatic transitions"],
      ["conservative", "Conservative automatic", "Conservative evidence-backed transitions"],
    ],
  },
  {
    field: "storyTime",
    title: "Story Time Progression",
    hint: "Advances according to activity, narrative evidence and established time skips.",
    footnote: "The RP clock never advances based on real time or message count.",
    icon: "story_time_progression",
    choices: [
      ["contextual", "Contextual automatic (recommended)", "Contextual story clock"],
      ["explicit_only", "Explicit evidence only", "Time advances on explicit evidence only"],
    ],
  },
];

/**
 * Holds only the stored values, for example automatic and conservative for transitions. Pacing has
 * no choices and therefore no entry here, which is why it is checked separately.
 */
export const OPTION_SETS = Object.freeze(
  Object.fromEntries(
    CARDS.flatMap(({ field, choices }) => (choices ? [[field, choices.map(([value]) => value)]] : [])),
  ),
);

/**
 * Must be defined above the defaults: they call normalizeFlow at once, and that reads this
 * constant.
 */
const DEFAULT_PACING = 50;

/** The first choice of each is the recommended one. */
export const DEFAULT_SCENE_FLOW = Object.freeze(normalizeFlow());

/**
 * Builds a new object from the table instead of copying the input, so missing fields are filled
 * and unknown ones disappear. Running it on its own result changes nothing, and callers rely on
 * that by normalizing freely.
 */
export function normalizeFlow(given: unknown = {}): SceneFlowPreferences {
  const stored = recordOf(given);
  return {
    ...Object.fromEntries(
      CARDS.map(({ field, choices }) => {
        // A pacing of 0 is valid, so only null may lead to the default.
        if (!choices) return [field, pacingOf(stored.pacing) ?? DEFAULT_PACING];
        // The comparison is strict: other capitals or another type count as unknown and give the
        // first choice.
        return [field, (choices.find(([value]) => value === stored[field]) ?? choices[0])?.[0]];
      }),
    ),
    personaAgency: "strict",
  } as SceneFlowPreferences;
}

/** The preferences that the member has changed. Another device may have changed the others in the meantime. */
export function changedPreferences(stored: unknown, wanted: unknown): Fields {
  // Both sides are normalized before they are compared, so a missing value equals its default.
  // With nothing stored, a wanted pacing of 50 is no change, and 30 yields only the pacing.
  const before: Fields = { ...normalizeFlow(stored) };
  return Object.fromEntries(Object.entries(normalizeFlow(wanted)).filter(([field, value]) => value !== before[field]));
}

/**
 * Returns null for what can't be read as a number, and leaves it to the caller to use the default
 * or to refuse. Only numbers and text are converted, because Number(null) would be 0 and pass for
 * a real choice. The rest is rounded and then limited: 42.5 becomes 43, and 120 becomes 100.
 */
function pacingOf(value: unknown): number | null {
  const number = typeof value === "number" || typeof value === "string" ? Number(value) : Number.NaN;
  return Number.isFinite(number) ? Math.min(100, Math.max(0, Math.round(number))) : null;
}

/**
 * Changes one field and returns a complete new set; the given flow isn't altered. A number out of
 * range is limited and not refused, so only a value that is no number at all throws for the
 * pacing.
 */
export function setFlowPreference(flow: unknown, field: string, value: unknown): SceneFlowPreferences {
  if (field === "personaAgency") throw new Error("Persona agency is an immutable RP rule.");
  if (field === "pacing") {
    if (pacingOf(value) === null) throw new Error("Pacing must be a number.");
  } else if (!Object.hasOwn(OPTION_SETS, field) || !OPTION_SETS[field]?.includes(String(value))) {
    // Unknown fields end here too. Without the check for own properties, "toString" would find an
    // inherited function, and calling includes on it would fail with a different error.
    throw new Error("Unsupported Scene Flow setting.");
  }
  // Normalizing the result again turns the text of a form field into a number: "30" is stored as
  // 30.
  return normalizeFlow({ ...normalizeFlow(flow), [field]: value });
}

/**
 * Sends all preferences, not just the changed ones, and normalizes them so that the request is
 * complete whatever the caller passes.
 */
export function buildFlowSaveRequest({
  rpId,
  expectedRevision = null,
  settings,
}: {
  rpId: unknown;
  expectedRevision?: unknown;
  settings: unknown;
}): SceneFlowSaveRequest {
  // Null and undefined become empty text and are refused with the blank ids. Trimming serves the
  // check only; the id itself is sent unchanged.
  const id = String(rpId ?? "");
  if (!id.trim()) throw new Error("A current RP ID is required.");
  return {
    rpId: id,
    category: SCENE_FLOW_CATEGORY,
    expectedRevision,
    preferences: normalizeFlow(settings),
    scope: "current_rp",
    origin: "user_setting",
    interruptRp: false,
  };
}

/** What each preference means, in words. */
export function explainFlow(given?: unknown): Record<FlowCard["field"], string> {
  // After normalizing, each choice field holds a value from the table, so the search for its
  // meaning finds one.
  const flow: Fields = { ...normalizeFlow(given) };
  return Object.fromEntries(
    CARDS.map(({ field, choices }) => [
      field,
      choices ? choices.find(([value]) => value === flow[field])?.[2] : tempoOf(Number(flow.pacing)),
    ]),
  ) as Record<FlowCard["field"], string>;
}

/**
 * Both limits belong to the middle: 34 to 66 is balanced, 33 is slower and 67 is faster.
 */
export const tempoOf = (pacing: number): string => (pacing < 34 ? "Slower" : pacing > 66 ? "Faster" : "Balanced");
