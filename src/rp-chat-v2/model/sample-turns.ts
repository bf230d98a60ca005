import type { RpTurn, RpVariant } from "./types";

type SampleTurn = Partial<RpTurn> & { says?: string; replies?: readonly string[] };

/**
 * Makes turns: `t1` with the message `t1:u` and the replies `t1:0`, `t1:1`, and so on. All but the last are committed.
 */
export const turnsOf = (...turns: SampleTurn[]): RpTurn[] =>
  turns.map(({ says, replies = ["Yes."], ...rest }, at) => {
    const id = rest.id ?? `t${at + 1}`;
    const first = replies.length > 0 ? `${id}:0` : null;
    return {
      id,
      prompt: says === undefined ? null : { id: `${id}:u`, content: says },
      promptRevision: 0,
      variants: replies.map((content, place) => variant(`${id}:${place}`, content)),
      displayedVariantId: first,
      committedVariantId: at < turns.length - 1 ? first : null,
      ...rest,
    };
  });

const variant = (id: string, content: string): RpVariant => ({ id, content, promptRevision: 0, events: [], raw: {} });
