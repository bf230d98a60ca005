import type { LocalPersona, PersonaId } from "../../device/personas";
import { textOf } from "../../kit/read";
import type { FormValues } from "../app/app-types";
import type { RpPersona } from "../model/persona";

/** Whom a member can play in a story, and as whom the story then knows them. */

/** The service's own ids are texts. Copies and samples, which only the device knows, have whole numbers. */
export const playedId = (id: PersonaId): string => (typeof id === "number" ? `saved-persona-${id}` : id);

/**
 * All but the one that is played, which may have another name in the story. A story that doesn't know its persona by
 * its id has only the name to tell.
 */
export function othersToPlay(played: RpPersona, kept: readonly LocalPersona[]): LocalPersona[] {
  const isPlayed = ({ id }: LocalPersona) => playedId(id) === played.id;
  const own = kept.some(isPlayed) ? isPlayed : ({ name }: LocalPersona) => name === played.name;
  return kept.filter((persona) => !own(persona));
}

/** The story begins with what the member wrote of the persona, and goes on with what it knows of it already. */
export const playedAs = (persona: LocalPersona, known: Omit<RpPersona, "id" | "name"> | undefined): RpPersona => ({
  id: playedId(persona.id),
  name: persona.name,
  ...(known ?? {
    role: textOf(persona.role),
    shortDescription: persona.description,
    background: textOf(persona.background),
  }),
});

/** What the story knows of the persona, for those fields that the form has empty. */
export function fillsFor(persona: RpPersona, form: FormValues): FormValues {
  const { name, role, shortDescription, background, notes } = persona;
  const known = {
    name,
    role,
    shortDescription: shortDescription || (role ? `${name} — ${role}.` : ""),
    background,
    notes,
  };
  return Object.fromEntries(
    Object.entries(known).flatMap(([field, text]) => (text?.trim() && !form[field]?.trim() ? [[field, text]] : [])),
  );
}
