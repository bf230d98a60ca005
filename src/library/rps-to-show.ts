import { compareTexts } from "../kit/compare-texts";
import { foldText } from "../kit/fold";
import type { SavedRp } from "../service/stories";

/** An RP that is archived and paused counts as archived. An unknown choice matches nothing. */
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
  /** As typed, with spaces: a leading space finds only the beginnings of words. */
  search: string;
  byTitle: boolean;
}

export function rpsToShow(rps: readonly SavedRp[], { status, search, byTitle }: RpView): SavedRp[] {
  const wanted = foldText(search);
  const shown = rps.filter(
    (rp) =>
      rpMatchesStatus(rp, status) && foldText(`${rp.title} ${rp.scenarioName} ${rp.personaName}`).includes(wanted),
  );
  return byTitle ? shown.sort((one, other) => compareTexts(one.title, other.title)) : shown;
}

/** The RP that was played last. If two have the same time, the one that the server lists first. */
export function rpToContinue(rps: readonly SavedRp[]): SavedRp | null {
  let latest: SavedRp | null = null;
  for (const rp of rps) if (!rp.archived && (!latest || rp.updatedAt > latest.updatedAt)) latest = rp;
  return latest;
}
