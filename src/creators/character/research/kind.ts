import type { Markup } from "../../../kit/html";
import type { Fields } from "../../../kit/read";
import type { Fact, Research, Researcher, Source, WantedCharacter } from "../../../service/research";
import type { Found, Provenance } from "./record";

/** What differs from one research panel to the next: what it looks for, where the results go, and its texts. */
export interface ResearchKind {
  /** The prefix of its elements' ids. */
  id: string;
  /** How many sources and links are shown, and how many characters of a suggested value and of the current one. */
  limits: { sources: number; links: number; valueLength: number; currentLength: number };
  /** For a panel with a button that starts the research. Without it, research starts when a source is chosen. */
  button?: { label: Markup; sourceChosen: string; noSource: string; nothingMissing: string };
  /** A source that was chosen on an earlier page. */
  remembered?(character: Fields): string;
  remember?(address: string, sourceName: string): void;
  /** The facts to look for. */
  missing(character: Fields): readonly string[];
  /** Reads the source. Throws an error with a sentence for the member when the answer isn't what was asked for. */
  read(researcher: Researcher, wanted: WantedCharacter, address: string, facts: readonly string[]): Promise<Research>;
  /** The facts among those found that may be suggested, in their order. */
  suggested(facts: readonly Fact[]): readonly Fact[];
  sample: Readonly<Record<string, unknown>>;
  /** Writes the approved facts into the character. Throws an error with a sentence for the member when it can't. */
  apply(approved: readonly Found[], provenance: Provenance): void;
  labelOf(fact: string): string;
  /** Takes the member to the field for the character's name. */
  toName?(): void;
  texts: ResearchTexts;
  parts: ResearchParts;
}

export interface ResearchTexts {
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
  /** Messages for members who change the name or source during the research, which makes its answer useless. */
  renamed?: { finding: string; reading: string; applying: string };
}

/** What a panel draws in addition to the parts that all panels have. */
export interface ResearchParts {
  /** The card's head. `address` is the chosen source; `news` is the latest message, for a card that is closed. */
  head(address: string, news: string): Markup;
  foot?: Markup;
  find: Markup | string;
  sample: string;
  aboutSource?(source: Source): Markup;
  /** Shown above the suggestions. */
  note?(isSample: boolean, address: string): string;
  /** Whether there are buttons that tick all plain suggestions, or none. */
  ticksMany?: boolean;
  /** The heading under which a fact is listed. */
  groupOf?(fact: string): string;
}
