import type { CastCharacter, RpData } from "../model/story-data";

/** Everybody a relationship can join: the persona, then the cast. */
export const peopleOf = ({ persona, cast }: RpData): { id: string; name: string }[] => [
  persona,
  ...cast.filter(({ id }) => id !== persona.id),
];

/** Relationships outlast the people who have left the cast. */
export function personName(data: RpData, id: string): string {
  const person = peopleOf(data).find((each) => each.id === id);
  const { removedNames = {} } = data;
  return person?.name || (Object.hasOwn(removedNames, id) && removedNames[id]) || id;
}

const spoken = (name: string): string => name.trim().toLowerCase();

/** Two people of one name would be one and the same to the story. */
export const isNameTaken = (cast: readonly CastCharacter[], id: string, name: string): boolean =>
  cast.some((member) => member.id !== id && spoken(member.name) === spoken(name));
