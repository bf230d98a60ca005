import { wasRefused } from "../../account/refused";
import { typedText } from "../../backend/typed-text";
import { parseJson, recordsOf, textOf, textsOf } from "../../kit/read";
import { keptHere } from "./kept";

/**
 * Making something once, though answers get lost: whoever tries again without knowing whether it was made finds it
 * among what has come since the first try.
 */
export interface Tries {
  /** What an earlier try has made after all; without a word for it, any of them. */
  arrived(what?: string): Promise<string | undefined>;
  make<Answer>(what: string, work: () => Promise<Answer>): Promise<Answer>;
}

interface Made<Row> {
  /** The ids that there were before. */
  before: readonly string[];
  /** All that there are now. */
  rows(): Promise<Row[]>;
  /** What was asked for, as the row says it. */
  whatIs(row: Row): string;
}

export function triesOf<Row extends { id: string }>(name: string, { before, rows, whatIs }: Made<Row>): Tries {
  const typed = typedText(`texting.tried.${name}`);
  const kept = keptHere(`tried:${name}`, () => ({
    tries: recordsOf(parseJson(typed.read())).map(({ what, others }) => ({
      what: textOf(what),
      others: textsOf(others),
    })),
  }));
  const remember = (tries: typeof kept.tries) => {
    kept.tries = tries;
    typed.keep(tries.length > 0 ? JSON.stringify(tries) : "");
  };
  return {
    async arrived(wanted) {
      const open = kept.tries.filter(({ what }) => wanted === undefined || what === wanted);
      if (open.length === 0) return undefined;
      const isMade = (row: Row) => open.some(({ what, others }) => whatIs(row) === what && !others.includes(row.id));
      const found = (await rows()).find(isMade)?.id;
      if (found) remember(kept.tries.filter((each) => !open.includes(each)));
      return found;
    },
    async make(what, work) {
      const earlier = kept.tries;
      if (!earlier.some((each) => each.what === what)) remember([...earlier, { what, others: [...before] }]);
      try {
        const answer = await work();
        remember(kept.tries.filter((each) => each.what !== what));
        return answer;
      } catch (failure) {
        if (wasRefused(failure)) remember(earlier);
        throw failure;
      }
    },
  };
}
