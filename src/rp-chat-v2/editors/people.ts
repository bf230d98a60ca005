import type { LiveRelationship, RpData } from "../model/story-data";

/** Everybody a relationship can join: the persona, then the cast. */
export const peopleOf = ({ persona, cast }: RpData): { id: string; name: string }[] => [
  persona,
  ...cast.filter(({ id }) => id !== persona.id),
];

/** Nothing for somebody who isn't in the story any more. */
export const personName = (data: RpData, id: string): string | undefined =>
  peopleOf(data).find((each) => each.id === id)?.name || undefined;

type Named = Pick<LiveRelationship, "a" | "b" | "aName" | "bName">;

/** Relationships outlast the people who have left the cast, and so keep their names. */
export function nameInPair(data: RpData, { a, b, aName, bName }: Named, id: string): string {
  return personName(data, id) || (id === a && aName) || (id === b && bName) || "Unavailable character";
}

/** `before` is the pair as it was last written. */
export const withNames = (data: RpData, pair: LiveRelationship, before: Named = pair): LiveRelationship => ({
  ...pair,
  aName: nameInPair(data, before, pair.a),
  bName: nameInPair(data, before, pair.b),
});

/** For whoever is about to leave the story. Relationships that join them stay, and so does their name there. */
export function keepNameOf(data: RpData, id: string): void {
  data.removedNames = { ...data.removedNames, [id]: personName(data, id) ?? "" };
  data.relationships = data.relationships.map((pair) => ([pair.a, pair.b].includes(id) ? withNames(data, pair) : pair));
}

export function takeFromCast(data: RpData, id: string): void {
  keepNameOf(data, id);
  data.cast = data.cast.filter((member) => member.id !== id);
}
