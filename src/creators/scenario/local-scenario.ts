import { type Fields, isRecord, recordOf, textOf } from "../../kit/read";
import { changeJson, type Store } from "../../kit/storage";
import { type CurrentDraft, currentDraft } from "../shared/current-draft";
import type { Method } from "../shared/methods";
import { SCENARIOS_KEY } from "./draft";

/** A scenario of the short form, which is stored on this device only. */
export interface LocalScenario extends Fields {
  description: string;
  opening: string;
  tone: string;
  setting: string;
  mode: Method;
}

export const LOCAL_SCENARIO_KEY = "rerozora-scenario-current";
export const LOCAL_TONES = ["Fantasy adventure", "Romantic", "Mysterious", "Cozy", "Dramatic"];

function readLocalScenario(value: unknown): LocalScenario {
  const stored = recordOf(value);
  return {
    ...stored,
    description: textOf(stored.description),
    opening: textOf(stored.opening),
    tone: textOf(stored.tone) || "Fantasy adventure",
    setting: textOf(stored.setting),
    mode: stored.mode === "advanced" ? "advanced" : "simple",
  };
}

export const localScenario = (device: Store): CurrentDraft<LocalScenario> =>
  currentDraft(device, LOCAL_SCENARIO_KEY, readLocalScenario);

/**
 * Puts the scenario into this device's list, at its old place or at the top. The form goes on editing it. Returns false
 * when the device has no room.
 */
export function addToScenarioList(
  device: Store,
  draft: CurrentDraft<LocalScenario>,
  status: "draft" | "saved",
): boolean {
  const now = new Date();
  const id = draft.now().id ?? now.getTime();
  if (!draft.change(new Map([["id", id]]))) return false;
  const saved = { ...draft.now(), updated: now.toISOString(), status };
  const isOwn = (row: unknown) => isRecord(row) && row.id === id;
  const rows = changeJson(
    device,
    SCENARIOS_KEY,
    (value): unknown[] => (Array.isArray(value) ? value : []),
    (before) => (before.some(isOwn) ? before.map((row) => (isOwn(row) ? saved : row)) : [saved, ...before]),
  );
  return rows !== null;
}
