import type { Markup } from "../../../kit/html";
import type { Fields } from "../../../kit/read";
import type { Fact, Research, Researcher, Source, Wanted } from "../../../service/research";
import type { Found, Provenance } from "./record";

/** How one research panel differs from another: what it looks for, where that goes, and what it says. */
export interface ResearchKind {
  /** Begins the ids of its parts. */
  id: string;
  /** How much of everything is shown. */
  most: { sources: number; letters: number; written: number; links: number };
  /** For research that waits for a button of its own. Without it, choosing a source begins to read. */
  button?: { label: Markup; sourceChosen: string; noSource: string; nothingMissing: string };
  /** A source that was chosen on an earlier page. */
  remembered?(character: Fields): string;
  remember?(address: string, sourceName: string): void;
  /** The facts to look for. */
  missing(character: Fields): readonly string[];
  /** Reads the page. Fails, with a sentence for the member, when the answer isn't what was asked for. */
  read(researcher: Researcher, wanted: Wanted, address: string, facts: readonly string[]): Promise<Research>;
  /** What may be suggested of that, in order. */
  suggested(facts: readonly Fact[]): readonly Fact[];
  sample: Readonly<Record<string, unknown>>;
  /** Takes over what the member has approved. Fails, with a sentence for them, when it can't. */
  apply(approved: readonly Found[], provenance: Provenance): void;
  labelOf(fact: string): string;
  /** Leads to where the character gets a name. */
  toName?(): void;
  words: ResearchWords;
  parts: ResearchParts;
}

export interface ResearchWords {
  ready: string;
  notConnected: string;
  noName: string;
  finding(name: string): string;
  found(count: number): string;
  noSources: string;
  use(source: Source): string;
  reading(count: number): string;
  read: string;
  nothingFound: string;
  sample: string;
  counted(ticked: number, all: number): string;
  flags: { written: string; private: string; unsourced: string };
  isSample: string;
  unsourced: string;
  locked: string;
  nothingTicked: string;
  applied(count: number, isSample: boolean): string;
  discarded: string;
  /** Where another name or universe than the one that was asked for makes an answer useless. */
  renamed?: { finding: string; reading: string; applying: string };
}

/** What a panel draws besides what all have. */
export interface ResearchParts {
  /** The card's head and its first words. `address` is the chosen source's, `news` what a folded card has to tell. */
  head(address: string, news: string): Markup;
  foot?: Markup;
  find: Markup | string;
  sample: string;
  aboutSource?(source: Source): Markup;
  /** Stands above the suggestions. */
  note?(isSample: boolean, address: string): string;
  /** Whether all that is plain, or nothing, can be ticked at once. */
  ticksMany?: boolean;
  /** The heading under which a fact stands. */
  groupOf?(fact: string): string;
}
