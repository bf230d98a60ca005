import { sameJson } from "../../kit/json";
import { eachOf, type Fields, looseTextOf, recordOf, textOf } from "../../kit/read";
import type { StoredField } from "./stored-field";

/** What members can write about a persona for this story alone. */
const DETAILS = ["role", "shortDescription", "notes", "background"] as const;
type Details = { readonly [Detail in (typeof DETAILS)[number]]?: string };

interface Persona {
  readonly id: string;
  readonly name: string;
}
export type RpPersona = Persona & Details;

/** Who the member plays. Some stories name no persona. */
export const persona: StoredField<Persona> = {
  read: ({ persona_id: id, persona_name: name }) => ({ id: looseTextOf(id), name: textOf(name) || "You" }),
  write: (row, { value: { id, name } }) => ({ ...row, ...(id && { persona_id: id }), persona_name: name }),
  // A merge must not join the id of one persona with the name of another.
  parts: {
    from: ({ id, name }) => ({ id, names: { [id]: name } }),
    to: ({ id, names }: { id: string; names: Record<string, string> }) => ({ id, name: names[id] ?? "" }),
  },
};

/**
 * What is written about every persona that was played in this story, by its id. It stays when the member plays another.
 */
export const personaDetails: StoredField<Record<string, Details>> = {
  read(scene) {
    const stored = recordOf(scene.persona_details);
    // The first version stored one persona's details only, together with its id.
    return eachOf(looseTextOf(stored.id) ? { [looseTextOf(stored.id)]: stored } : stored, detailsIn);
  },
  write: (scene, { value }) => ({ ...scene, persona_details: value }),
};

interface Personas {
  persona: Persona;
  personaDetails: Record<string, Details>;
}

/** The persona that the member plays, with what is written about it. */
export const currentPersona = ({ persona, personaDetails }: Personas): RpPersona => ({
  ...personaDetails[persona.id],
  ...persona,
});

/** Plays this persona. Details that `persona` leaves out stay as they were. */
export function putPersona(story: Personas, persona: RpPersona): void {
  const { id, name } = persona;
  story.persona = { id, name };
  const details = detailsIn({ ...story.personaDetails[id], ...persona });
  if (sameJson(details, story.personaDetails[id] ?? {})) return;
  story.personaDetails = { ...story.personaDetails, [id]: details };
}

/**
 * Converts unsaved changes that an earlier version of the app has kept: it had the details of the played persona in
 * `persona`. If it kept none of other personas, those in `known` are added.
 */
export function withDetailsApart(kept: Fields, known: Fields = {}): Fields {
  const { id, name } = recordOf(kept.persona);
  if (id === undefined) return kept;
  const personaDetails = kept.personaDetails ?? {
    ...recordOf(known.personaDetails),
    [looseTextOf(id)]: detailsIn(kept.persona),
  };
  return { ...kept, persona: { id, name }, personaDetails };
}

/** Leaves out empty details. Fields that only a newer version of the app knows stay. */
function detailsIn(stored: unknown): Details {
  const { id: _, name: _name, ...details } = recordOf(stored);
  const isEmpty = (name: string) => DETAILS.some((each) => each === name) && !textOf(details[name]);
  return Object.fromEntries(Object.entries(details).filter(([name]) => !isEmpty(name)));
}
