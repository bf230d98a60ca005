import { keepCast } from "../../creators/cast/chosen-cast";
import { scenarioDesk } from "../../creators/scenario/draft";
import { LOCAL_SCENARIO_KEY } from "../../creators/scenario/local-scenario";
import { firstPage } from "../../creators/shared/methods";
import { CHARACTER_LIBRARY_KEY } from "../../device/character-library";
import { isRecord, recordOf, textOf } from "../../kit/read";
import { changeJson, readJson, type Store, writeJson } from "../../kit/storage";
import { storedRows } from "../device-rps/device-rps";
import { DRAFT_KEYS, type DraftEntry, draftEntries } from "./draft-entries";

const EMPTY = { description: "", opening: "", setting: "", mode: "simple", tone: "Fantasy adventure" };

/** The page on which a draft is continued. */
export interface DraftAddress {
  page: string;
  route?: string;
}

/**
 * Makes a listed scenario the one that is being written, and returns the page for it. Returns null if the device has no
 * room. Nothing is opened then, and what was being written is kept.
 */
export function openScenario(device: Store, entry: DraftEntry): DraftAddress | null {
  const { row, source, title, type, cover } = entry;
  if (row.creatorVersion === "unified-v1") {
    const page = firstPage("scenario", row.creatorMode === "advanced" ? "advanced" : "simple");
    return scenarioDesk(device).edit(row) ? { page } : null;
  }
  // If this scenario is already being written, its newest text is kept.
  const current = readJson(device, LOCAL_SCENARIO_KEY, recordOf);
  const isCurrent = source === "scenarios" && row.id !== undefined && row.id === current.id;
  const { id, ...words } = isCurrent ? { ...row, ...current } : row;
  if (!chooseCast(device, storedRows(words.selected))) return null;
  const written = {
    ...EMPTY,
    ...words,
    // A sample becomes a new scenario when the member continues it, so it doesn't keep the sample's id.
    ...(source !== "samples" && { id }),
    type,
    cover,
    title,
  };
  return write(device, written);
}

export const newScenario = (device: Store): DraftAddress | null => write(device, EMPTY);

function write(device: Store, scenario: { mode: unknown }): DraftAddress | null {
  if (!addCurrentToDrafts(device) || !writeJson(device, LOCAL_SCENARIO_KEY, scenario)) return null;
  return { page: "scenario", route: scenario.mode === "advanced" ? "create/advanced" : "create/simple" };
}

/** Selects the scenario's cast in the character library, as far as the characters still exist. */
function chooseCast(device: Store, selected: readonly unknown[]): boolean {
  const library = readJson(device, CHARACTER_LIBRARY_KEY, (value) => value);
  // Without a library, the samples become the library, and the cast is selected among them.
  if (!isRecord(library)) return selected.length === 0 || (keepCast(device) !== null && chooseCast(device, selected));
  const known = new Set(storedRows(library.characters).map((character) => recordOf(character).id));
  return (
    changeJson(device, CHARACTER_LIBRARY_KEY, recordOf, (now) => ({
      ...now,
      selected: selected.filter((id) => known.has(id)),
    })) !== null
  );
}

/**
 * Adds the scenario that is being written to the drafts, unless it is empty or already there. Returns false if the
 * device has no room.
 */
export function addCurrentToDrafts(device: Store): boolean {
  const current = readJson(device, LOCAL_SCENARIO_KEY, recordOf);
  const wordsOf = (row: Record<string, unknown>) =>
    ["description", "opening", "setting"].map((field) => textOf(row[field]).trim()).join("\n");
  const words = wordsOf(current);
  if (!words.trim() || draftEntries(device).some(({ row }) => wordsOf(row) === words)) return true;
  const id = current.id ?? Date.now();
  const isOwn = (row: unknown) => recordOf(row).id === id;
  const filed = changeJson(device, DRAFT_KEYS.scenarios, storedRows, (rows) =>
    rows.some(isOwn)
      ? rows.map((row) => (isOwn(row) ? { ...recordOf(row), ...current } : row))
      : [{ ...current, id, status: "draft" }, ...rows],
  );
  // Later changes have to go to the same draft.
  return filed !== null && (current.id === id || writeJson(device, LOCAL_SCENARIO_KEY, { ...current, id }));
}
