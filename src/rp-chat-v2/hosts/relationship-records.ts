import { type Fields, looseTextOf, recordOf, textOf } from "../../kit/read";
import { nameInPair, nameKeptIn } from "../model/names";
import { currentPersona } from "../model/persona";
import { portraitOf } from "../model/portraits";
import { relationshipId } from "../model/rows";
import type { LiveRelationship, RpData } from "../model/story-data";
import {
  normalizeCharacters,
  normalizeRelationships,
  type PairField,
  pairId,
  RELATIONSHIP_FIELDS,
  type RelationshipPair,
} from "../modules/relationships/pairs";
import { mergeEdit } from "./merge-edits";
import { identityOf } from "./people";

/**
 * Turns the story's relationships into what their module shows, and the member's changes back into the story.
 *
 * The story refers to people by the ids of their rows. The module uses their identities (`identityOf`), which stay the
 * same when a character leaves the cast and is added again.
 */

/** The Persona, the cast, and people who have left it but still have a relationship. */
function peopleIn(data: RpData): Fields[] {
  const { cast, relationships } = data;
  const people: Fields[] = [{ ...currentPersona(data), kind: "persona" }, ...cast];
  const known = new Set(people.map(({ id }) => looseTextOf(id)));
  for (const pair of relationships) {
    for (const id of [pair.a, pair.b]) {
      if (!id || known.has(id)) continue;
      known.add(id);
      people.push({ id, name: data.removedNames[id] || nameInPair(data, pair, id), role: "Previously in this RP" });
    }
  }
  return people.map((person) => ({
    ...person,
    identityId: identityOf(person),
    portrait: portraitOf(data, looseTextOf(person.id)),
  }));
}

type Report = (failure: unknown) => void;

/**
 * The story's relationships, by the ids that the module uses for a pair of people. `report` is called for each one that
 * lacks a person, or joins somebody with themselves. It isn't shown, but stays stored.
 */
function pairsIn(data: RpData, report: Report) {
  const people = peopleIn(data);
  const identities = new Map(people.map(({ id, identityId }) => [looseTextOf(id), looseTextOf(identityId)]));
  const participantsOf = ({ a, b }: LiveRelationship) => [identities.get(a) ?? a, identities.get(b) ?? b] as const;
  const keys = new Map<LiveRelationship, string>();
  for (const pair of data.relationships) {
    try {
      keys.set(pair, pairId(...participantsOf(pair)));
    } catch (failure) {
      report(failure);
    }
  }
  return { people, participantsOf, keys, findStored: (id: string) => [...keys].find(([, key]) => key === id)?.[0] };
}

/** The `characters` and `relationships` that the module takes. */
export function relationshipsIn(data: RpData, report: Report = () => {}) {
  const { people, participantsOf, keys } = pairsIn(data, report);
  const relationships = [...keys].map(([pair, id]) => ({
    ...pair,
    id,
    participants: participantsOf(pair),
    unresolvedHurt: hurtIn(pair),
    revision: pair.revision ?? 0,
  }));
  return { characters: people, relationships };
}

const hurtIn = ({ unresolvedHurt, hurt }: LiveRelationship): string => textOf(hurt) || textOf(unresolvedHurt);

const revisionOf = (revision: unknown): string => looseTextOf(revision) || "0";

const CHANGED = "This relationship changed. Reopen it before saving.";

/**
 * Merges what the member has changed since they `opened` the relationship into the stored one. Fails with the sentence
 * to show.
 */
export function savePair(
  data: RpData,
  given: RelationshipPair,
  opened: RelationshipPair | undefined,
  report: Report,
): void {
  const { people, findStored } = pairsIn(data, report);
  const stored = findStored(given.id);
  if (stored && !opened) throw new Error("This pair already has a relationship.");
  if (!stored && opened) throw new Error("This relationship was removed. Reopen the page.");
  const { characters, relationships } = relationshipsIn(data);
  const now = normalizeRelationships(relationships, normalizeCharacters(characters)).find(({ id }) => id === given.id);
  const pair =
    opened && now
      ? { ...given, ...mergeEdit(editableFields(opened), editableFields(given), editableFields(now), CHANGED) }
      : given;
  const [one, other] = pair.participants.map((wanted) => people.find(({ identityId }) => identityId === wanted));
  if (!one || !other || one === other) throw new Error("Choose two different existing people.");
  const nameOf = ({ id, name }: Fields) => (stored ? nameKeptIn(data, stored, looseTextOf(id)) : looseTextOf(name));
  const saved: LiveRelationship = {
    ...stored,
    ...changedTexts(stored, pair),
    // Made of the ids of the rows: a person who has left and was added again gets a new relationship beside the old
    // one.
    id: stored?.id ?? relationshipId(one.id, other.id),
    a: looseTextOf(one.id),
    b: looseTextOf(other.id),
    aName: nameOf(one),
    bName: nameOf(other),
    locks: { ...recordOf(stored?.locks), ...pair.locks },
    tags: stored?.tags ?? [...pair.tags],
    source: stored?.source ?? "manual",
    updatedAt: pair.updatedAt,
    manualUpdatedAt: pair.updatedAt,
    revision: Number(revisionOf(stored?.revision)) + 1,
  };
  data.relationships = stored
    ? data.relationships.map((each) => (each === stored ? saved : each))
    : [...data.relationships, saved];
}

/** The fields that the editor can change. */
const editableFields = (pair: RelationshipPair) => ({
  ...(Object.fromEntries(RELATIONSHIP_FIELDS.map((field) => [field, pair[field]])) as Record<PairField, string>),
  locks: pair.locks,
});

/** The texts that the member has changed. The module trims all texts, which alone is no reason to store them again. */
function changedTexts(stored: LiveRelationship | undefined, pair: RelationshipPair): Fields {
  const before: Fields = stored ? { ...stored, unresolvedHurt: hurtIn(stored) } : {};
  const changed = RELATIONSHIP_FIELDS.filter((field) => !stored || looseTextOf(before[field]).trim() !== pair[field]);
  const texts = Object.fromEntries(changed.map((field) => [field, pair[field]]));
  return changed.includes("unresolvedHurt") ? { ...texts, hurt: pair.unresolvedHurt } : texts;
}

interface PairRemoval {
  pairId: string;
  revision: unknown;
}

/** Removes all relationships that are stored for the same two people. Otherwise an older one would show instead. */
export function removePair(data: RpData, { pairId: id, revision }: PairRemoval, report: Report): void {
  const { keys, findStored } = pairsIn(data, report);
  const stored = findStored(id);
  if (!stored) throw new Error("Relationship is no longer available.");
  if (revisionOf(stored.revision) !== revisionOf(revision)) {
    throw new Error("This relationship changed. Reopen it before removing.");
  }
  data.relationships = data.relationships.filter((pair) => keys.get(pair) !== id);
}
