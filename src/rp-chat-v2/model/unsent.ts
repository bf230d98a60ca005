import { joinedDrafts, typedSince } from "../../kit/unsent-words";
import { outcomeOf, type ReplyAttempt } from "./attempts";
import type { RpCommand } from "./story-data";
import type { RpTurn } from "./types";

/** What a page has of a story that hasn't arrived there, and the request that may still take it along. */
export interface Unsent {
  draft: string;
  commands: readonly RpCommand[];
  attempt: ReplyAttempt | null;
}

/**
 * What several pages left, as one. A page goes on with one request, so the others are settled here: what the story
 * holds by now has arrived, and the rest are words like any others.
 */
export function together(left: readonly Unsent[], turns: readonly RpTurn[]): Unsent {
  const asking = left.find(({ attempt }) => attempt);
  const others = left.filter((each) => each !== asking).map((each) => stillUnsent(each, turns));
  const all = asking ? [asking, ...others] : others;
  const commands = new Map(all.flatMap((each) => each.commands.map((command) => [command.id, command])));
  return {
    draft: joinedDrafts(all.map(({ draft }) => draft)),
    commands: [...commands.values()],
    attempt: asking?.attempt ?? null,
  };
}

function stillUnsent({ draft, commands, attempt }: Unsent, turns: readonly RpTurn[]): Unsent {
  const outcome = attempt ? outcomeOf(attempt, turns) : "open";
  return {
    draft: attempt?.kind === "user" && outcome !== "open" ? typedSince(draft, attempt.content) : draft,
    commands: outcome === "saved" ? commands.filter(({ id }) => !attempt?.commands.includes(id)) : commands,
    attempt: null,
  };
}
