import { joinedDrafts, typedSince } from "../../kit/unsent-words";
import { outcomeOf, type ReplyAttempt } from "./attempts";
import type { RpCommand, RpData } from "./story-data";
import type { RpTurn } from "./types";

/** What a page has of a story that hasn't arrived there, and the request that may still take it along. */
export interface Unsent {
  draft: string;
  forms: RpData["formDrafts"];
  commands: readonly RpCommand[];
  attempt: ReplyAttempt | null;
}

/**
 * What several pages left, as one. A page goes on with one request, best with one that may still bring a message. The
 * others are settled here: what the story holds by now has arrived, and the rest are words like any others.
 */
export function joinedUnsent(left: readonly Unsent[], turns: readonly RpTurn[]): Unsent {
  const first = (outcome: string, among = left) =>
    among.find(({ attempt }) => attempt && outcomeOf(attempt, turns) === outcome);
  const messages = left.filter(({ attempt }) => attempt?.kind === "user");
  const asking = first("open", messages) ?? first("open") ?? first("begun");
  const others = left.filter((each) => each !== asking).map((each) => stillUnsent(each, turns));
  const all = asking ? [asking, ...others] : others;
  const commands = new Map(all.flatMap((each) => each.commands.map((command) => [command.id, command])));
  return {
    draft: joinedDrafts(all.map(({ draft }) => draft)),
    forms: joinedForms(left.map(({ forms }) => forms)),
    commands: [...commands.values()],
    attempt: asking?.attempt ?? null,
  };
}

/** Follows the name of a form whose words wait for the next page that finds none under that name. */
const AFTER = "\n";

/**
 * Where two pages have typed something else into the same field, the first one's form comes back before the other's.
 */
export function joinedForms(left: readonly Unsent["forms"][]): Unsent["forms"] {
  const all: Unsent["forms"] = {};
  for (const [waiting, typed] of left.flatMap(Object.entries<Unsent["forms"][string]>)) {
    let name = waiting.replace(/\n+$/, "");
    while (isAtOdds(typed, all[name])) name += AFTER;
    all[name] = { ...typed, ...all[name] };
  }
  return all;
}

const isAtOdds = (typed: Unsent["forms"][string], other: Unsent["forms"][string] = {}): boolean =>
  Object.keys(typed).some((field) => Object.hasOwn(other, field) && other[field] !== typed[field]);

function stillUnsent({ draft, forms, commands, attempt }: Unsent, turns: readonly RpTurn[]): Unsent {
  const outcome = attempt ? outcomeOf(attempt, turns) : "open";
  return {
    draft: attempt?.kind === "user" && outcome !== "open" ? typedSince(draft, attempt.content) : draft,
    forms,
    commands: outcome === "saved" ? commands.filter(({ id }) => !attempt?.commands.includes(id)) : commands,
    attempt: null,
  };
}
