/**
 * For whoever moves the account's older stories to turns, and knows from its records which replies count. No page does.
 */

import { jsonCopy } from "../../kit/json";
import { type Fields, recordOf, recordsOf, wordOf } from "../../kit/read";

/**
 * A story of the older kind, a list of messages, seen as turns. Which reply was shown says nothing about which one
 * became part of the story: that comes from `commitments` alone, a turn's id and its committed reply, or null for a
 * turn that is known to be open. Nothing is guessed, and nothing of the story is changed or lost.
 */
export function readLegacyBundle(
  bundle: Fields,
  commitments: Readonly<Record<string, unknown>> = {},
): LegacyProjection {
  const original = jsonCopy(bundle);
  const warnings: string[] = [];
  const seen = new Set<string>();
  const found = new Map<string, Fields[]>();
  const transcript: LegacyTranscriptEntry[] = [];

  for (const message of recordsOf(original.messages)) {
    const id = idOf(message);
    if (!id || seen.has(id)) throw new Error("Missing or duplicate legacy message ID");
    seen.add(id);
    if (message.role !== "assistant") {
      transcript.push({ kind: "message", message });
      continue;
    }
    const group = wordOf(message.turn_group);
    const turnId = group || `legacy-message:${id}`;
    if (!group) warnings.push(`No turn grouping evidence for message ${id}`);
    const replies = found.get(turnId);
    if (replies) replies.push(message);
    else {
      found.set(turnId, [message]);
      transcript.push({ kind: "assistant-turn", turnId });
    }
  }

  const turns = [...found].map(([id, variants]): LegacyTurn => {
    const selected = variants.filter((row) => isSelected(row.is_selected));
    const [only] = selected;
    const isClear = selected.length === 1 && only !== undefined;
    if (!isClear) warnings.push(`Ambiguous displayed selection for ${id}`);
    return { id, variants, displayedVariantId: isClear ? idOf(only) : null, ...canonOf(id, variants, commitments) };
  });
  return {
    rpId: wordOf(recordOf(original.conversation).id),
    original,
    transcript,
    turns,
    warnings,
    requiresAuthoritativeCanon: turns.some(({ canonStatus }) => canonStatus === "unknown"),
  };
}

export interface LegacyProjection {
  rpId: string;
  original: Fields;
  transcript: LegacyTranscriptEntry[];
  turns: LegacyTurn[];
  /** What had to be left open. */
  warnings: string[];
  requiresAuthoritativeCanon: boolean;
}

export type LegacyTranscriptEntry =
  | { kind: "message"; message: Fields }
  /** Stands where the turn's first reply stood. */
  | { kind: "assistant-turn"; turnId: string };

export interface LegacyTurn extends Canon {
  id: string;
  variants: Fields[];
  displayedVariantId: string | null;
}

interface Canon {
  committedVariantId: string | null;
  canonStatus: "unknown" | "committed" | "provisional";
}

/** The older flag, in all the ways in which it was written. A missing one counts as chosen. */
export function isSelected(value: unknown): boolean {
  const flag = typeof value === "string" ? value.trim().toLowerCase() : value;
  return ![false, 0, "false", "0", "no", "off"].some((no) => no === flag);
}

function canonOf(turnId: string, variants: readonly Fields[], commitments: Readonly<Record<string, unknown>>): Canon {
  if (!Object.hasOwn(commitments, turnId)) return { committedVariantId: null, canonStatus: "unknown" };
  const commitment = commitments[turnId];
  if (commitment === null) return { committedVariantId: null, canonStatus: "provisional" };
  const committed = variants.map(idOf).find((id) => id === wordOf(commitment));
  if (!committed) throw new Error(`Commitment points to missing variant for ${turnId}`);
  return { committedVariantId: committed, canonStatus: "committed" };
}

const idOf = ({ id }: Fields): string => (id === 0 ? "" : wordOf(id));
