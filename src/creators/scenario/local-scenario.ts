import { type Fields, isRecord, recordOf, textOf } from "../../kit/read";
import { changeJson, type Store } from "../../kit/storage";
import { type KeptDraft, keptDraft } from "../shared/kept-draft";
import type { Method } from "../shared/methods";
import { SCENARIOS_KEY } from "./draft";

/** A scenario of the short form that lives on this device alone. */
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

export const localScenario = (device: Store): KeptDraft<LocalScenario> =>
  keptDraft(device, LOCAL_SCENARIO_KEY, readLocalScenario);

/**
 * Files the scenario among those of this device, first or in the place that it has there, and goes on with it. False
 * when the device has no room.
 */
export function fileLocalScenario(device: Store, draft: KeptDraft<LocalScenario>, status: "draft" | "saved"): boolean {
  const now = new Date();
  const id = draft.now().id ?? now.getTime();
  if (!draft.change(new Map([["id", id]]))) return false;
  const filed = { ...draft.now(), updated: now.toISOString(), status };
  const isOwn = (row: unknown) => isRecord(row) && row.id === id;
  const rows = changeJson(
    device,
    SCENARIOS_KEY,
    (value): unknown[] => (Array.isArray(value) ? value : []),
    (before) => (before.some(isOwn) ? before.map((row) => (isOwn(row) ? filed : row)) : [filed, ...before]),
  );
  return rows !== null;
}
