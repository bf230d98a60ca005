import { isRecord, recordOf } from "../../kit/read";
import { failure, isOneOf, isSafeId } from "./vocabulary";

/** A new version of the app that can be installed. */
export interface Release {
  releaseId: string;
  version: string;
  notes?: string;
}

const FIELDS = ["releaseId", "version", "notes"];

export function validRelease(value: unknown): value is Release {
  if (!isRecord(value) || !Object.keys(value).every((name) => FIELDS.includes(name))) return false;
  const { releaseId, version, notes } = value;
  const hasNotes = Object.hasOwn(value, "notes");
  return isSafeId(releaseId) && isSafeId(version) && (!hasNotes || (typeof notes === "string" && notes.length <= 4000));
}

export type CheckAnswer = { state: "up_to_date" | "unsupported" } | { state: "available"; release: Release };

/** Reads the host's answer to a check for updates. Throws if the answer is invalid. */
export function readCheck(answer: unknown): CheckAnswer {
  const { state, release } = recordOf(answer);
  if (isOneOf(["up_to_date", "unsupported"] as const, state)) return { state };
  if (state === "available" && validRelease(release)) return { state, release: { ...release } };
  throw failure("INVALID_RESPONSE");
}
