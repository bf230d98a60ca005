import { type Fields, looseTextOf } from "../../kit/read";
import { currentPersona } from "../model/persona";
import { portraitOf } from "../model/portraits";
import type { RpData } from "../model/story-data";

/** A person of the story, in the form that its modules take. */
export interface StoryPerson {
  id: string;
  name: string;
  role: string;
  image: string;
  isPersona: boolean;
}

/** The id of the person behind a row. Several rows of the story can be the same person. */
export const identityOf = (row: Fields): string =>
  [row.identityId, row.sourceCharacterId, row.id].map((id) => looseTextOf(id).trim()).find(Boolean) ?? "";

/** The Persona first, then the cast. */
export function peopleOf(data: RpData): StoryPerson[] {
  const persona = currentPersona(data);
  const person = (id: string, name: string, role = "", isPersona = false): StoryPerson => ({
    id,
    name,
    role,
    image: portraitOf(data, id),
    isPersona,
  });
  return [
    person(persona.id, persona.name, persona.role, true),
    ...data.cast.map(({ id, name, role }) => person(id, name, role)),
  ];
}

/** The names of people who have left, by their ids. For some, only their relationships have the name. */
export function formerNames({ relationships, removedNames }: Pick<RpData, "relationships" | "removedNames">) {
  const pairs = relationships.flatMap(({ a, b, aName = "", bName = "" }) => [[a, aName] as const, [b, bName] as const]);
  return new Map([...pairs, ...Object.entries(removedNames)].filter(([, name]) => name !== ""));
}

/** The names of everybody who is or was in the story, by their ids. */
export const namesById = (data: RpData): Map<string, string> =>
  new Map([...formerNames(data), ...peopleOf(data).map(({ id, name }) => [id, name] as const)]);

/** Returns a function that finds a name by its id. People whose name isn't known are called "Character". */
export function namesIn(data: RpData): (id: string) => string {
  const names = namesById(data);
  return (id) => names.get(id) ?? "Character";
}
