import { mapPersona, type PersonaRecord } from "../backend/transport/records";
import { listOf } from "../kit/read";
import type { Service } from "./service";

/** The member's personas, as the account has them. */
export const listPersonas = async ({ edge }: Service): Promise<PersonaRecord[]> =>
  listOf(await edge("zeduzururizi-core", "list_personas")).map(mapPersona);
