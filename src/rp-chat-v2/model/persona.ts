import { sameJson } from "../../kit/json";
import { type Fields, recordOf, textOf, wordOf } from "../../kit/read";
import { rebase } from "../../kit/rebase";
import type { StoredField } from "./stored-field";

/** What members write about their part in this story. */
const DETAILS = ["role", "shortDescription", "notes", "background"] as const;

/** Who the member plays. */
export type RpPersona = { id: string; name: string } & Details;
type Details = { [Detail in (typeof DETAILS)[number]]?: string };

/**
 * The RP's row names only the persona that is played. The details are kept in the scene, for each persona that was ever
 * played here, so that they are there again when the member returns to it.
 */
export const persona: StoredField<RpPersona> = {
  read(scene, { conversation }) {
    const id = wordOf(conversation.persona_id);
    return { id, name: textOf(conversation.persona_name) || "You", ...detailsIn(everyPersona(scene)[id]) };
  },
  write(scene, { before, mine }) {
    const personas = everyPersona(scene);
    const details = rebase(detailsOf(before, mine.id), detailsOf(mine, mine.id), detailsIn(personas[mine.id]));
    return { ...scene, persona_details: { ...personas, [mine.id]: details } };
  },
  differs: (before, mine) => !sameJson(detailsOf(before, mine.id), detailsOf(mine, mine.id)),
  // A name belongs to its persona: one from here and one from there would be nobody.
  parts: {
    from: ({ id, name, ...details }) => ({ played: [id, name], details: { [id]: detailsIn(details) } }),
    to: ({ played: [id, name], details }: { played: [string, string]; details: Record<string, Details> }) => ({
      id,
      name,
      ...details[id],
    }),
  },
};

/** What the story knows of a persona that was played in it before; undefined when it never was. */
export function detailsInStory(scene: unknown, id: string): Details | undefined {
  const stored = everyPersona(recordOf(scene))[id];
  return stored === undefined ? undefined : detailsIn(stored);
}

const detailsIn = (stored: unknown): Details => {
  const from = recordOf(stored);
  return Object.fromEntries(DETAILS.flatMap((name) => (textOf(from[name]) ? [[name, textOf(from[name])]] : [])));
};

const detailsOf = (played: RpPersona, id: string): Details => (played.id === id ? detailsIn(played) : {});

/** At first, only one persona had details, and its id stood among them. */
function everyPersona(scene: Fields): Fields {
  const stored = recordOf(scene.persona_details);
  const only = wordOf(stored.id);
  return only ? { [only]: detailsIn(stored) } : stored;
}
