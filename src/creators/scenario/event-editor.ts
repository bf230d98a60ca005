/*
 * Opens the entry dialog for one event and turns what was entered into a `PreStoryEvent`.
 * `formValues` or `NEW` fills the form, and `fieldsOf` describes it, with `inMode` tying the date
 * fields to the chosen date mode. On submit, the values are trimmed, read by `readEvent` and
 * tested by `eventFaults`. `keep` runs only if that finds nothing; otherwise the faults are
 * returned as text and the event isn't kept.
 */
import { newId } from "../../kit/ids";
import { type EditorField, type Entered, editEntry, trimTexts } from "./entry-editor";
import {
  DATE_MODES,
  isPersonal,
  KNOWLEDGE_SCOPES,
  KNOWLEDGE_TYPES,
  type PreStoryEvent,
  RELATIVE_UNITS,
  readEvent,
} from "./event";
import { eventFaults } from "./event-faults";
import type { Scenario } from "./record";
import type { People } from "./sheets";

/** Edits a pre-story event in a dialog. `keep` gets the event once nothing is wrong with it. */
export function editEvent(
  stored: PreStoryEvent | null,
  { scenario, people, now }: { scenario: Scenario; people: People; now(): PreStoryEvent | undefined },
  keep: (event: PreStoryEvent) => void,
): void {
  editEntry(stored?.id ?? "", {
    title: stored ? "Edit Pre-Story Event" : "Add Pre-Story Event",
    save: stored ? "Save Event" : "Add Event",
    people,
    fields: fieldsOf(placesOf(scenario, stored?.knownPlaceId ?? "")),
    entry: stored ? formValues(stored) : NEW,
    // Goes through `formValues` like `entry`, so both have the same shape: an amount of 0 is an
    // empty text in each.
    now() {
      const latest = now();
      return latest && formValues(latest);
    },
    // A belief or suspicion needs named knowers, so its scope becomes `selected`, which also makes
    // the picker for them show. `eventFaults` rejects any other scope for these two types.
    adjust: (entered) =>
      isPersonal(String(entered.knowledgeType)) ? { ...entered, knowledgeScope: "selected" } : entered,
    disabledChoices: ({ knowledgeType }) => (isPersonal(String(knowledgeType)) ? ["knowledgeScope.all_cast"] : []),
    submit(entered) {
      const written = trimTexts(entered);
      // This must come before `readEvent`, which turns an empty title into “Timeline Event”. The
      // title check in `eventFaults` would then find nothing wrong.
      if (!written.title) return { text: "Please name the event.", field: "title" };
      // Knowers picked before the scope changed are dropped. Otherwise an event known to everybody
      // would still be faulty once one of them left the cast, because `eventFaults` looks up every
      // knower.
      const knowledgeCharacterIds = written.knowledgeScope === "selected" ? written.knowledgeCharacterIds : [];
      // Later spreads win: entered values replace stored ones, and stored values without a field
      // in the form survive. `readEvent` also turns the amount back into a number, so "3" becomes
      // 3 and an empty text 0.
      const event = readEvent({
        ...stored,
        ...written,
        knowledgeCharacterIds,
        id: stored?.id ?? newId(),
      });
      const faults = eventFaults(event, scenario, people.nameOrId);
      if (faults.length > 0) return { text: faults.join(" · ") };
      keep(event);
      return null;
    },
  });
}

/**
 * Zero means that no amount was given, so the field is left empty instead of showing 0.
 */
const formValues = (event: PreStoryEvent) => ({ ...event, relativeAmount: event.relativeAmount || "" });

const NEW = { eventDateMode: "approximate", relativeUnit: "days", knowledgeType: "fact", knowledgeScope: "all_cast" };

function placesOf({ worldSetup }: Scenario, stored: string): ReadonlyMap<string, string> {
  const places = new Map([["", "No location linked"]]);
  for (const { id, name } of worldSetup.locations) places.set(id, name || "Unnamed place");
  // A linked place that no longer exists stays in the choices, so the form can show the link.
  // Saving it still fails in `eventFaults` until another choice is made. An event without a place
  // has the id "", which is already in the map.
  if (!places.has(stored)) places.set(stored, "Missing place — requires review");
  return places;
}

const choices = (words: Record<string, string>) => new Map(Object.entries(words));

const inMode =
  (...modes: string[]) =>
  ({ eventDateMode }: Entered): boolean =>
    modes.includes(String(eventDateMode));

const IN_ORDER = "For fictional and approximate dates, arrange the entries manually from earliest to latest.";

/**
 * The names must be the keys that `readEvent` reads, since `submit` passes the entered values on
 * under them.
 */
const fieldsOf = (places: ReadonlyMap<string, string>): EditorField[] => [
  { name: "title", label: "Event Name *", limit: 120, placeholder: "E.g. The northern gate falls" },
  { name: "eventDateMode", label: "When did it happen?", as: "choice", choices: choices(DATE_MODES) },
  {
    name: "when",
    label: "Approximate era / when",
    limit: 160,
    isShown: inMode("approximate"),
    note: IN_ORDER,
    placeholder: "E.g. Three years before the story",
  },
  { name: "realDate", label: "Real event date", as: "date", isShown: inMode("real") },
  { name: "realTime", label: "Real event time", as: "time", isShown: inMode("real") },
  {
    name: "fictionalDate",
    label: "Fictional event date",
    limit: 160,
    isShown: inMode("fictional"),
    placeholder: "E.g. 2nd of Emberfall, 799",
  },
  {
    name: "fictionalTime",
    label: "Fictional event time",
    limit: 100,
    isShown: inMode("fictional"),
    placeholder: "E.g. Second bell",
    note: IN_ORDER,
  },
  { name: "relativeAmount", label: "How many?", as: "number", placeholder: "e.g. 3", isShown: inMode("relative") },
  {
    name: "relativeUnit",
    label: "Before the RP start",
    as: "choice",
    choices: choices(RELATIVE_UNITS),
    isShown: inMode("relative"),
    note: IN_ORDER,
  },
  {
    name: "details",
    label: "What happened?",
    as: "area",
    limit: 1400,
    placeholder: "Only pre-story events; do not write actions for the player.",
  },
  {
    name: "impact",
    label: "What changed afterward?",
    as: "area",
    limit: 600,
    placeholder: "Lasting consequences when the RP begins.",
  },
  { name: "knownPlaceId", label: "Known Place (optional)", as: "choice", choices: places },
  { name: "linkedCharacterIds", label: "Characters involved (from Scenario Cast)", as: "sheets" },
  {
    name: "knowledgeType",
    as: "choice",
    choices: choices(KNOWLEDGE_TYPES),
    label: "Established fact, knowledge, or theory?",
    note: "Beliefs, suspicions, open questions and theories feed the RP Knowledge & Theories controls. They are NOT established facts, even when everyone has heard them.",
  },
  {
    name: "knowledgeScope",
    as: "choice",
    choices: choices(KNOWLEDGE_SCOPES),
    label: "Who knows this at RP start?",
  },
  {
    name: "knowledgeCharacterIds",
    as: "sheets",
    label: "Character Sheets who know / believe / suspect / theorize",
    isShown: ({ knowledgeScope }) => knowledgeScope === "selected",
  },
  { name: "milestone", label: "Mark as an important milestone", as: "tick" },
];
