import { type Fields, looseTextOf, recordOf, textOf } from "../../kit/read";
import type { StoredRp } from "../../service/playing";
import type { RpTurn, RpTurnBundle, RpVariant } from "./types";

/**
 * Groups the message rows of a story, in their order, into turns: a message of the member and the replies to it. A
 * reply names its message (`parent_message_id`), or shares a key with it (`turn_group`). A reply that does neither
 * answers the message before it. If that one has a reply already, the AI has continued the story, in a turn without a
 * message.
 */
export function savedTurns(rows: readonly Fields[]): RpTurn[] {
  const turns: OpenTurn[] = [];
  const turnOf = new Map<string, OpenTurn>();
  const leadsToChosen = ancestorsOfChosen(rows);

  for (const row of rows) {
    const id = looseTextOf(row.id);
    const [parent, group] = [looseTextOf(row.parent_message_id), looseTextOf(row.turn_group)];
    const openTurn = (prompt: RpTurn["prompt"]): OpenTurn => {
      const turn = { id, prompt, variants: [], chosen: null };
      turns.push(turn);
      return turn;
    };
    let turn: OpenTurn;
    if (row.role === "user") {
      const [sentAs, requestId] = [textOf(row.speaker_name), textOf(row.client_request_id)];
      turn = openTurn({ id, content: looseTextOf(row.content), sentAs, requestId });
    } else if (row.role === "assistant") {
      const last = turns.at(-1);
      const chosen = row.is_selected !== false;
      // A reply that isn't selected also begins a turn, if it leads to a selected one.
      const isContinuation =
        last && !parent && !group && (chosen ? last.variants.length > 0 : last.chosen && leadsToChosen.has(id));
      turn = turnOf.get(parent) ?? turnOf.get(group) ?? (last && !isContinuation ? last : openTurn(null));
      turn.variants.push({ id, content: textOf(row.content), promptRevision: 0, events: [], raw: row });
      if (chosen) turn.chosen = id;
    } else continue;
    turnOf.set(id, turn);
    if (group) turnOf.set(group, turn);
  }

  return turns.map(({ id, prompt, variants, chosen }, at) => {
    const displayedVariantId = chosen ?? variants[0]?.id ?? null;
    const committedVariantId = at < turns.length - 1 ? displayedVariantId : null;
    return { id, prompt, promptRevision: 0, variants, displayedVariantId, committedVariantId };
  });
}

interface OpenTurn {
  id: string;
  prompt: RpTurn["prompt"];
  variants: RpVariant[];
  chosen: string | null;
}

/** The ids of all rows that lead to a selected reply. Parents come before their replies, so one pass is enough. */
function ancestorsOfChosen(rows: readonly Fields[]): Set<string> {
  const ancestors = new Set<string>();
  for (const row of rows.toReversed()) {
    const chosen = row.role === "assistant" && row.is_selected !== false;
    if (chosen || ancestors.has(looseTextOf(row.id))) ancestors.add(looseTextOf(row.parent_message_id));
  }
  return ancestors;
}

export const displayedVariant = (turn: RpTurn | undefined): RpVariant | undefined =>
  turn?.variants.find(({ id }) => id === turn.displayedVariantId);

/** The turns with another reply shown for the latest one. */
export const withDisplayed = (turns: readonly RpTurn[], displayedVariantId: string | null): RpTurn[] =>
  turns.map((turn, at) => (at === turns.length - 1 ? { ...turn, displayedVariantId } : turn));

export const holdsMessage = (turns: readonly RpTurn[], messageId: string): boolean =>
  turns.some(({ prompt, variants }) => prompt?.id === messageId || variants.some(({ id }) => id === messageId));

/**
 * Adds the rows of an answer to the story's message rows. The answer to a repeated request can have rows that are there
 * already; these are replaced. `latest` is the latest turn as it is shown now: the member may have chosen another reply
 * since the rows were read.
 */
export function withAnswer(messages: readonly Fields[], rows: readonly Fields[], latest?: RpTurn): Fields[] {
  const answered = new Map(rows.map((row) => [row.id, row]));
  const shown = new Map(latest?.variants.map(({ id }) => [id, id === latest.displayedVariantId]));
  const known = messages.map((row) => {
    const now = answered.get(row.id);
    answered.delete(row.id);
    const isSelected = shown.get(looseTextOf(row.id));
    return now ?? (isSelected === undefined ? row : { ...row, is_selected: isSelected });
  });
  return [...known, ...answered.values()];
}

export function turnBundle(id: string, { conversation, state, messages }: StoredRp): RpTurnBundle {
  return {
    id,
    owner: textOf(conversation.user_id),
    revision: textOf(conversation.updated_at),
    derivationStatus: textOf(recordOf(state.scene).continuity_status) || "unknown",
    turns: savedTurns(messages),
    derived: [],
    manualFacts: [],
    outbox: [],
    activity: [],
  };
}
