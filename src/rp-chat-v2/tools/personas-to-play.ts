import type { LocalPersona, PersonaId } from "../../device/personas";
import { textOf } from "../../kit/read";
import type { FormValues } from "../app/app-types";
import type { RpPersona } from "../model/persona";

/** Which personas a member can play in a story, and how the story stores them. */

/** The service's own ids are texts. Copies and samples that are only on this device have whole numbers. */
export const storyPersonaId = (id: PersonaId): string => (typeof id === "number" ? `saved-persona-${id}` : id);

/**
 * All personas but the one that is played. The story may call it by another name, so its id counts. Only in a story
 * that doesn't know the id does the name decide.
 */
export function othersToPlay(played: RpPersona, saved: readonly LocalPersona[]): LocalPersona[] {
  const isPlayed = ({ id }: LocalPersona) => storyPersonaId(id) === played.id;
  const isSamePersona = saved.some(isPlayed) ? isPlayed : ({ name }: LocalPersona) => name === played.name;
  return saved.filter((persona) => !isSamePersona(persona));
}

/** When a persona is first played, the story takes over what the member wrote. Later it uses what it has stored. */
export const storyPersona = (persona: LocalPersona, known: Omit<RpPersona, "id" | "name"> | undefined): RpPersona => ({
  id: storyPersonaId(persona.id),
  name: persona.name,
  ...(known ?? {
    role: textOf(persona.role),
    shortDescription: persona.description,
    background: textOf(persona.background),
  }),
});

/** What the story knows of the persona, for the fields that are empty in the form. */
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
