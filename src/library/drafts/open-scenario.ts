import { keepCast } from "../../creators/cast/chosen-cast";
import { editStoredScenario } from "../../creators/scenario/draft";
import { LOCAL_SCENARIO_KEY } from "../../creators/scenario/local-scenario";
import { firstPage } from "../../creators/shared/methods";
import { CHARACTER_LIBRARY_KEY } from "../../device/character-library";
import { isRecord, recordOf, textOf } from "../../kit/read";
import { changeJson, readJson, type Store, writeJson } from "../../kit/storage";
import { storedRows } from "../device-rps/device-rps";
import { DRAFT_KEYS, type DraftEntry, draftEntries } from "./draft-entries";

const EMPTY = { description: "", opening: "", setting: "", mode: "simple", tone: "Fantasy adventure" };

/** Where a scenario is written on. */
export interface Way {
  page: string;
  route?: string;
}

/**
 * Makes a listed scenario the one that is being written, and returns the way there. Null when the device had no
 * room: nothing opens then, and nothing that was being written is lost.
 */
export function openScenario(device: Store, entry: DraftEntry): Way | null {
  const { row, source, title, type, cover } = entry;
  if (row.creatorVersion === "unified-v1") {
    const page = firstPage("scenario", row.creatorMode === "advanced" ? "advanced" : "simple");
    return editStoredScenario(device, row) ? { page } : null;
  }
  // Whoever is in the middle of this very scenario goes on with their newest words.
  const current = readJson(device, LOCAL_SCENARIO_KEY, recordOf);
  const isCurrent = source === "scenarios" && row.id !== undefined && row.id === current.id;
  const { id, ...words } = isCurrent ? { ...row, ...current } : row;
  if (!chooseCast(device, storedRows(words.selected))) return null;
  const written = {
    ...EMPTY,
    ...words,
    // The samples are stories of their own once somebody goes on with them.
    ...(source !== "samples" && { id }),
    type,
    cover,
    title,
  };
  return write(device, written);
}

export const newScenario = (device: Store): Way | null => write(device, EMPTY);

function write(device: Store, scenario: { mode: unknown }): Way | null {
  if (!fileCurrent(device) || !writeJson(device, LOCAL_SCENARIO_KEY, scenario)) return null;
  return { page: "scenario", route: scenario.mode === "advanced" ? "create/advanced" : "create/simple" };
}

/** The scenario's own cast is chosen in the character library, if it is there. */
function chooseCast(device: Store, selected: readonly unknown[]): boolean {
  const library = readJson(device, CHARACTER_LIBRARY_KEY, (value) => value);
  // Whoever has no library yet finds the cast among the samples.
  if (!isRecord(library)) return selected.length === 0 || (keepCast(device) !== null && chooseCast(device, selected));
  const known = new Set(storedRows(library.characters).map((character) => recordOf(character).id));
  return (
    changeJson(device, CHARACTER_LIBRARY_KEY, recordOf, (now) => ({
      ...now,
      selected: selected.filter((id) => known.has(id)),
    })) !== null
  );
}

/** What is being written there now goes among the drafts, unless it has no words or lies there already. */
export function fileCurrent(device: Store): boolean {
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
  // What is written from now on belongs to the same draft.
  return filed !== null && (current.id === id || writeJson(device, LOCAL_SCENARIO_KEY, { ...current, id }));
}
