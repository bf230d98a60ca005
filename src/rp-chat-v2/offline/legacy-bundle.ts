/**
 * For converting an account's older stories, which are plain lists of messages, into turns. That takes records of which
 * replies are part of the story. No page uses this.
 */

import { jsonCopy } from "../../kit/json";
import { type Fields, looseTextOf, recordOf, recordsOf } from "../../kit/read";

/**
 * Groups the messages of an older story into turns.
 *
 * The reply that was shown last isn't necessarily part of the story. Only `commitments` can tell: it has the committed
 * reply for the id of each turn, or null for a turn that is known to be open. What isn't known stays open, and
 * `original` has the whole story unchanged.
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
    const group = looseTextOf(message.turn_group);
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
    rpId: looseTextOf(recordOf(original.conversation).id),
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
  /** What isn't known of the story. */
  warnings: string[];
  requiresAuthoritativeCanon: boolean;
}

export type LegacyTranscriptEntry =
  | { kind: "message"; message: Fields }
  /** Has the position of the turn's first reply. */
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

/** Reads the old flag, which was stored in several forms. A missing one counts as selected. */
export function isSelected(value: unknown): boolean {
  const flag = typeof value === "string" ? value.trim().toLowerCase() : value;
  return ![false, 0, "false", "0", "no", "off"].some((no) => no === flag);
}

function canonOf(turnId: string, variants: readonly Fields[], commitments: Readonly<Record<string, unknown>>): Canon {
  if (!Object.hasOwn(commitments, turnId)) return { committedVariantId: null, canonStatus: "unknown" };
  const commitment = commitments[turnId];
  if (commitment === null) return { committedVariantId: null, canonStatus: "provisional" };
  const committed = variants.map(idOf).find((id) => id === looseTextOf(commitment));
  if (!committed) throw new Error(`Commitment points to missing variant for ${turnId}`);
  return { committedVariantId: committed, canonStatus: "committed" };
}

const idOf = ({ id }: Fields): string => (id === 0 ? "" : looseTextOf(id));
