import { looseTextOf, recordOf, recordsOf, textOf } from "../kit/read";
import type { Service } from "./service";

/** An RP as the member's lists show it. */
export interface SavedRp {
  id: string;
  title: string;
  scenarioId: string;
  scenarioName: string;
  personaId: string;
  personaName: string;
  archived: boolean;
  paused: boolean;
  status: string;
  updatedAt: string;
}

/** The member's RPs in the service's order, the one played last first. */
export const listRps = async ({ edge }: Service): Promise<SavedRp[]> =>
  readSavedRps(await edge("zeduzururizi-core", "list_rps"));

export const readSavedRps = (answer: unknown): SavedRp[] =>
  recordsOf(answer).map((row) => ({
    id: looseTextOf(row.id),
    title: looseTextOf(row.title),
    scenarioId: looseTextOf(row.scenario_id),
    scenarioName: looseTextOf(row.scenario_name),
    personaId: looseTextOf(row.persona_id),
    personaName: looseTextOf(row.persona_name),
    archived: row.archived === true,
    paused: row.paused === true,
    status: textOf(row.status),
    updatedAt: textOf(row.updated_at),
  }));

/** Archives an RP, or brings it back. Any answer that isn't an error counts as a success. */
export async function archiveRp({ edge }: Service, id: string, archived: boolean): Promise<void> {
  await edge("zeduzururizi-write", "update_rp", { id, patch: { archived } });
}

/** What the member chooses for a new RP. */
export interface NewRp {
  scenarioId: string;
  personaId: string;
  startDate: string;
}

/**
 * Starts an RP and returns its id, which is empty if the service confirmed none. A repeated attempt uses the same key,
 * so that the service can recognise it.
 */
export const startRp = async (
  { edge }: Service,
  { scenarioId, personaId, startDate }: NewRp,
  key: string,
): Promise<string> =>
  startedRpId(
    await edge("zeduzururizi-start-rp", null, {
      scenario_id: scenarioId,
      persona_id: personaId,
      start_date: startDate,
      idempotency_key: key,
    }),
  );

/** The new RP's id, which the service puts in one of several places. */
export function startedRpId(answer: unknown): string {
  const { rp_id, conversation_id, conversation, id } = recordOf(answer);
  const places = [rp_id, conversation_id, recordOf(conversation).id, id];
  return places.map((place) => looseTextOf(place)).find(Boolean) ?? "";
}
