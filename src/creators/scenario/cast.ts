import { eachOf, type Fields, isRecord, looseTextOf, recordOf, textOf } from "../../kit/read";
import type { ChosenCast } from "../cast/chosen-cast";
import type { Changes } from "../shared/changes";
import { readEntries, type ScenarioEntry } from "./entries";
import type { Scenario } from "./record";
import { idsIn, type People } from "./sheets";

/** The cast's roles and relationships in this scenario. They aren't part of the characters' own sheets. */
export interface CastSetup extends Fields {
  leadId: string;
  secondaryIds: readonly string[];
  /** By character id. A role stays when its character leaves the cast. */
  roles: Readonly<Record<string, string>>;
  relationships: readonly Relationship[];
  summary: string;
}

export interface Relationship extends ScenarioEntry {
  a: string;
  b: string;
  type: string;
  status: string;
  dynamics: string;
  history: string;
  aView: string;
  bView: string;
  visibility: string;
  knownBy: readonly string[];
  notes: string;
}

export const RELATIONSHIP_TYPES = [
  "Allies",
  "Friends",
  "Family",
  "Rivals",
  "Romantic",
  "Mentor / Student",
  "Colleagues",
  "Complicated",
  "Other",
];

export const RELATIONSHIP_STATUSES = [
  "Established",
  "Developing",
  "Complicated",
  "Estranged",
  "Secret",
  "Former relationship",
  "Unknown",
];

/** A draft without a cast setup takes it from its profile. */
export function readCastSetup(value: unknown, profile: Fields): CastSetup {
  const { summary, pairs } = recordOf(profile.relationship_setup);
  const setup = isRecord(value) ? value : { summary, relationships: pairs };
  return {
    ...setup,
    leadId: looseTextOf(setup.leadId),
    secondaryIds: idsIn(setup.secondaryIds),
    roles: eachOf(setup.roles, (role) => textOf(role)),
    relationships: readEntries(setup.relationships, (notes) => ({ notes }), readRelationship),
    summary: textOf(setup.summary),
  };
}

export const readRelationship = (entry: ScenarioEntry): Relationship => ({
  ...entry,
  a: looseTextOf(entry.a),
  b: looseTextOf(entry.b),
  type: textOf(entry.type) || "Allies",
  status: textOf(entry.status) || "Established",
  dynamics: textOf(entry.dynamics),
  history: textOf(entry.history),
  aView: textOf(entry.aView),
  bView: textOf(entry.bView),
  visibility: textOf(entry.visibility) || "public",
  knownBy: idsIn(entry.knownBy),
  notes: textOf(entry.notes),
});

export const castProfile = ({ carry, castSetup }: Scenario, people: People): Fields => ({
  key_characters: carry.cast.map((id) => {
    const sheet = people.sheet(id);
    return { id, name: sheet?.name ?? "", role: castSetup.roles[id] || sheet?.role || "" };
  }),
  relationship_setup: { summary: castSetup.summary, pairs: castSetup.relationships },
});

/**
 * The ids of the chosen cast. Where the scenario has a role or relationships under a character's former id, that id
 * stays.
 */
export const castFor = (scenario: Scenario, { characters, selected }: ChosenCast): string[] =>
  selected.map((id) => {
    const former = String(characters.find((character) => character.id === id)?.formerId);
    return refersTo(scenario, former) ? former : String(id);
  });

/** Whether the scenario refers to this character, who may have left its cast. */
const refersTo = ({ carry, castSetup: { roles, relationships } }: Scenario, id: string): boolean =>
  carry.cast.includes(id) || Object.hasOwn(roles, id) || relationships.some((pair) => involves(pair, id));

export const involves = ({ a, b }: Relationship, id: string): boolean => a === id || b === id;

/** What is wrong with a relationship that is about to be added. */
export function relationshipFault(
  relationship: Relationship,
  others: readonly Relationship[],
  cast: readonly string[],
): string {
  const { id, a, b } = relationship;
  if (!a || !b || a === b) return "Choose two different characters.";
  if (!cast.includes(a) || !cast.includes(b)) return "Choose characters from the scenario’s cast.";
  return others.some((other) => other.id !== id && involves(other, a) && involves(other, b))
    ? "These two Character Sheets already have a relationship in this scenario. Edit the existing entry instead."
    : "";
}

/** Roles and relationships stay, in case the character comes back. */
export const withoutCharacter = ({ carry, castSetup }: Scenario, gone: string): Changes =>
  new Map<string, unknown>([
    ["carry.cast", carry.cast.filter((id) => id !== gone)],
    ["castSetup.secondaryIds", castSetup.secondaryIds.filter((id) => id !== gone)],
    ["castSetup.leadId", castSetup.leadId === gone ? "" : castSetup.leadId],
  ]);
