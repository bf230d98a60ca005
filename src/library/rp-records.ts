import { recordOf, recordsOf, textOf, wordOf } from "../kit/read";

/** An RP as the member's lists show it. */
export interface SavedRp {
  id: string;
  title: string;
  scenarioId: string;
  scenarioName: string;
  personaName: string;
  archived: boolean;
  paused: boolean;
  status: string;
  updatedAt: string;
}

export const readSavedRps = (answer: unknown): SavedRp[] =>
  recordsOf(answer).map((row) => ({
    id: wordOf(row.id),
    title: wordOf(row.title),
    scenarioId: wordOf(row.scenario_id),
    scenarioName: wordOf(row.scenario_name),
    personaName: wordOf(row.persona_name),
    archived: row.archived === true,
    paused: row.paused === true,
    status: textOf(row.status),
    updatedAt: textOf(row.updated_at),
  }));

/** Archived wins over paused. A choice that isn't known matches nothing. */
function rpMatchesStatus(rp: Pick<SavedRp, "archived" | "paused" | "status">, choice: string): boolean {
  const status = rp.status.trim().toLowerCase();
  const archived = rp.archived || status === "archived";
  const paused = !archived && (rp.paused || status === "paused" || status === "on_hold");
  if (choice === "all") return true;
  if (choice === "archived") return archived;
  if (choice === "paused") return paused;
  return choice === "active" && !archived && !paused;
}

export interface RpView {
  status: string;
  /** As typed: a leading space looks for the beginning of a word. */
  search: string;
  byTitle: boolean;
}

export function rpsToShow(rps: readonly SavedRp[], { status, search, byTitle }: RpView): SavedRp[] {
  const wanted = search.toLowerCase();
  const shown = rps.filter(
    (rp) =>
      rpMatchesStatus(rp, status) && `${rp.title} ${rp.scenarioName} ${rp.personaName}`.toLowerCase().includes(wanted),
  );
  return byTitle ? shown.sort((one, other) => titles.compare(one.title, other.title)) : shown;
}

const titles = new Intl.Collator();

/** The one played last; of two played at once, the one that the server names first. */
export function rpToContinue(rps: readonly SavedRp[]): SavedRp | null {
  let latest: SavedRp | null = null;
  for (const rp of rps) if (!rp.archived && (!latest || rp.updatedAt > latest.updatedAt)) latest = rp;
  return latest;
}

/** The new RP's id, in whichever of its places the server wrote it; empty when it confirmed nothing. */
export function startedRpId(answer: unknown): string {
  const { rp_id, conversation_id, conversation, id } = recordOf(answer);
  const places = [rp_id, conversation_id, recordOf(conversation).id, id];
  return places.map((place) => wordOf(place)).find(Boolean) ?? "";
}
