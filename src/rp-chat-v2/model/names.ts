import { putPersona, type RpPersona } from "./persona";
import type { LiveRelationship, RpData } from "./story-data";

/** Returns a name also for people who have left the story. Undefined for an id that was never in it. */
export const personName = ({ persona, cast, removedNames }: RpData, id: string): string | undefined =>
  [persona, ...cast].find((each) => each.id === id)?.name || removedNames[id] || undefined;

/**
 * Changes the persona that the member plays, or its name. All names are noted, so that earlier messages keep their
 * speakers.
 */
export function playPersona(data: RpData, persona: RpPersona): void {
  const names = { ...data.personaNames };
  for (const { id, name } of [data.persona, persona]) {
    names[id] = [...(names[id] ?? []).filter((each) => each !== name), name];
  }
  data.personaNames = names;
  putPersona(data, persona);
}

/** Finds who has said a message by the name that it was sent under. Returns them with their present name. */
export function speakerOf({ persona, personaNames }: RpData, sentAs: string): { id?: string; name: string } {
  if (!sentAs || sentAs === persona.name) return persona;
  const known = Object.entries(personaNames).map(([id, names]) => ({
    id,
    name: id === persona.id ? persona.name : (names.at(-1) ?? ""),
    names,
  }));
  const speaker =
    known.find(({ name }) => name === sentAs) ??
    known.find(({ id, names }) => id === persona.id && names.includes(sentAs)) ??
    known.find(({ names }) => names.includes(sentAs));
  return speaker ?? { name: sentAs };
}

type PairNames = Pick<LiveRelationship, "a" | "b" | "aName" | "bName">;

/**
 * The name of a person in a relationship. The relationship itself keeps the names of people who have left the story.
 * Empty if the name isn't known.
 */
export const nameKeptIn = (data: RpData, { a, b, aName, bName }: PairNames, id: string): string =>
  personName(data, id) || (id === a && aName) || (id === b && bName) || "";

export const nameInPair = (data: RpData, pair: PairNames, id: string): string =>
  nameKeptIn(data, pair, id) || "Unavailable character";

/** Notes the name of a person who is about to leave the story, since their relationships stay. */
export function keepNameOf(data: RpData, id: string): void {
  data.removedNames = { ...data.removedNames, [id]: personName(data, id) ?? "" };
  data.relationships = data.relationships.map((pair) =>
    [pair.a, pair.b].includes(id)
      ? { ...pair, aName: nameKeptIn(data, pair, pair.a), bName: nameKeptIn(data, pair, pair.b) }
      : pair,
  );
}

export function removeFromCast(data: RpData, id: string): void {
  keepNameOf(data, id);
  data.cast = data.cast.filter((member) => member.id !== id);
}
