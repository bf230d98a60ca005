import { joinDrafts, typedSince } from "../../kit/composer-draft";
import { outcomeOf, type ReplyAttempt } from "./attempts";
import type { RpCommand, RpData } from "./story-data";
import type { RpTurn } from "./types";

/** What was typed on a page and hasn't arrived in the story, and the request that may still bring it there. */
export interface Unsent {
  draft: string;
  forms: RpData["formDrafts"];
  commands: readonly RpCommand[];
  attempt: ReplyAttempt | null;
}

/**
 * Joins what several closed pages have left. The new page can only wait for one of their requests, preferably for one
 * with a message that may still arrive. For the other pages, texts that are in the story already are dropped, and the
 * rest goes back to the composer.
 */
export function joinUnsent(left: readonly Unsent[], turns: readonly RpTurn[]): Unsent {
  const first = (outcome: string, among = left) =>
    among.find(({ attempt }) => attempt && outcomeOf(attempt, turns) === outcome);
  const messages = left.filter(({ attempt }) => attempt?.kind === "user");
  const asking = first("open", messages) ?? first("open") ?? first("begun");
  const others = left.filter((each) => each !== asking).map((each) => stillUnsent(each, turns));
  const all = asking ? [asking, ...others] : others;
  const commands = new Map(all.flatMap((each) => each.commands.map((command) => [command.id, command])));
  return {
    draft: joinDrafts(all.map(({ draft }) => draft)),
    forms: joinForms(left.map(({ forms }) => forms)),
    commands: [...commands.values()],
    attempt: asking?.attempt ?? null,
  };
}

/**
 * Added to a form's name if another page has left different words for the same form. They wait under that name until a
 * later page finds no others.
 */
const DUPLICATE_SUFFIX = "\n";

/**
 * Joins the forms of several pages. If two of them have different words in a field, the first page's form comes first.
 */
export function joinForms(left: readonly Unsent["forms"][]): Unsent["forms"] {
  const all: Unsent["forms"] = {};
  for (const [waiting, typed] of left.flatMap(Object.entries<Unsent["forms"][string]>)) {
    let name = waiting.replace(/\n+$/, "");
    while (haveConflict(typed, all[name])) name += DUPLICATE_SUFFIX;
    all[name] = { ...typed, ...all[name] };
  }
  return all;
}

const haveConflict = (typed: Unsent["forms"][string], other: Unsent["forms"][string] = {}): boolean =>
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
