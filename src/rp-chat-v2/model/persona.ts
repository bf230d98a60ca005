import { sameJson } from "../../kit/json";
import { eachOf, type Fields, recordOf, textOf, wordOf } from "../../kit/read";
import type { StoredField } from "./stored-field";

/** What members write about their part in this story. */
const DETAILS = ["role", "shortDescription", "notes", "background"] as const;
type Details = { readonly [Detail in (typeof DETAILS)[number]]?: string };

interface Persona {
  readonly id: string;
  readonly name: string;
}
export type RpPersona = Persona & Details;

/** Who the member plays. Some stories name no persona. */
export const persona: StoredField<Persona> = {
  read: ({ persona_id: id, persona_name: name }) => ({ id: wordOf(id), name: textOf(name) || "You" }),
  write: (row, { value: { id, name } }) => ({ ...row, ...(id && { persona_id: id }), persona_name: name }),
  // A name belongs to its persona: one from here and one from there would be nobody.
  parts: {
    from: ({ id, name }) => ({ id, names: { [id]: name } }),
    to: ({ id, names }: { id: string; names: Record<string, string> }) => ({ id, name: names[id] ?? "" }),
  },
};

/**
 * What is written of each who was ever played here, by their ids: it is there again when the member returns to them.
 */
export const personaDetails: StoredField<Record<string, Details>> = {
  read(scene) {
    const stored = recordOf(scene.persona_details);
    // At first, only one persona had details, and its id stood among them.
    return eachOf(wordOf(stored.id) ? { [wordOf(stored.id)]: stored } : stored, detailsIn);
  },
  write: (scene, { value }) => ({ ...scene, persona_details: value }),
};

interface Personas {
  persona: Persona;
  personaDetails: Record<string, Details>;
}

/** Whoever is played, with what is written of them. */
export const played = ({ persona, personaDetails }: Personas): RpPersona => ({
  ...personaDetails[persona.id],
  ...persona,
});

/** What isn't said of them here stays as it was written. */
export function play(story: Personas, persona: RpPersona): void {
  const { id, name } = persona;
  story.persona = { id, name };
  const details = detailsIn({ ...story.personaDetails[id], ...persona });
  if (sameJson(details, story.personaDetails[id] ?? {})) return;
  story.personaDetails = { ...story.personaDetails, [id]: details };
}

/** An earlier version kept what is written of the played persona with it, and at first of nobody else. */
export function withDetailsApart(kept: Fields, known: Fields = {}): Fields {
  const { id, name } = recordOf(kept.persona);
  if (id === undefined) return kept;
  const personaDetails = kept.personaDetails ?? {
    ...recordOf(known.personaDetails),
    [wordOf(id)]: detailsIn(kept.persona),
  };
  return { ...kept, persona: { id, name }, personaDetails };
}

/** Without those that are empty. What a newer version says besides stays. */
function detailsIn(stored: unknown): Details {
  const { id: _, name: _name, ...said } = recordOf(stored);
  const isEmpty = (name: string) => DETAILS.some((each) => each === name) && !textOf(said[name]);
  return Object.fromEntries(Object.entries(said).filter(([name]) => !isEmpty(name)));
}
