import { sameJson } from "../../kit/json";
import { eachOf, type Fields, recordOf, textOf, wordOf } from "../../kit/read";
import type { StoredField } from "./stored-field";

/** What members write about their part in this story. */
const DETAILS = ["role", "shortDescription", "notes", "background"] as const;

/** Who the member plays. */
export type RpPersona = { id: string; name: string } & Readonly<Details>;
type Details = { [Detail in (typeof DETAILS)[number]]?: string };

/**
 * The RP's row names only the persona that is played: see `rowPatches`. What is written of each that was ever played here
 * is kept in the scene, so that it is there again when the member returns to it. `persona` has a copy of its own part.
 */
export const persona: StoredField<RpPersona> = {
  read(scene, { conversation }) {
    const id = wordOf(conversation.persona_id);
    return { id, name: textOf(conversation.persona_name) || "You", ...detailsIn(everyPersona(scene)[id]) };
  },
  write: (scene) => scene,
  differs: () => false,
  // A name belongs to its persona: one from here and one from there would be nobody.
  parts: {
    from: ({ id, name }) => ({ id, names: { [id]: name } }),
    to: ({ id, names }: { id: string; names: Record<string, string> }) => ({ id, name: names[id] ?? "" }),
  },
};

/** By their ids. */
export const personaDetails: StoredField<Record<string, Details>> = {
  read: (scene) => eachOf(everyPersona(scene), detailsIn),
  write: (scene, { value }) => ({ ...scene, persona_details: value }),
};

type Personas = { persona: RpPersona; personaDetails: Record<string, Details> };

/** Whoever is played, with what is written of them by now. */
export const played = ({ persona: { id, name }, personaDetails }: Personas): RpPersona => ({
  id,
  name,
  ...personaDetails[id],
});

/** With what is written of this one. */
export const withDetailsOf = (persona: RpPersona, all: Personas["personaDetails"] = {}): Personas["personaDetails"] =>
  sameJson(detailsIn(persona), all[persona.id] ?? {}) ? all : { ...all, [persona.id]: detailsIn(persona) };

const detailsIn = (stored: unknown): Details => {
  const from = recordOf(stored);
  return Object.fromEntries(DETAILS.flatMap((name) => (textOf(from[name]) ? [[name, textOf(from[name])]] : [])));
};

/** At first, only one persona had details, and its id stood among them. */
function everyPersona(scene: Fields): Fields {
  const stored = recordOf(scene.persona_details);
  const only = wordOf(stored.id);
  return only ? { [only]: detailsIn(stored) } : stored;
}
