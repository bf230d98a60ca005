import type { Backend } from "../backend/client";
import { mapPersona, type PersonaRecord } from "../backend/transport/persona-row";
import { type Fields, listOf } from "../kit/read";
import type { Service } from "./service";

/** The member's personas, as the account has them. */
export const listPersonas = async ({ edge }: Pick<Service, "edge">): Promise<PersonaRecord[]> =>
  listOf(await edge("zeduzururizi-core", "list_personas")).map(mapPersona);

/** A persona as the device stores it. The account stores the same record, and some of its fields also in columns. */
export interface PersonaToSend extends Fields {
  name: string;
  description: string;
  image: string;
  creationMode?: unknown;
}

/** Saves a persona to the account: over the one with this id, or as a new one if the id is null. */
export async function sendPersona(
  { saveCreation }: Pick<Backend, "saveCreation">,
  persona: PersonaToSend,
  id: string | null,
): Promise<{ id: string; image: string }> {
  const { name, description, image, creationMode: mode } = persona;
  const known = id === null ? { remote: false } : { id, remote: true };
  const answer = await saveCreation({ kind: "persona", ...known, name, description, image, fields: persona, mode });
  return { id: answer.id, image: answer.image };
}
