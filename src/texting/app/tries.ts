import { wasRefused } from "../../account/refused";
import { typedText } from "../../backend/typed-text";
import { parseJson, recordsOf, textOf, textsOf } from "../../kit/read";
import { pageState } from "./page-state";

/**
 * Makes something only once, even if answers get lost. If an earlier attempt may have worked, its result is looked for
 * among what has been added since then.
 */
export interface Tries {
  /** The id of what an earlier attempt has made. Without `what`, any attempt counts. */
  findResult(what?: string): Promise<string | undefined>;
  make<Answer>(what: string, work: () => Promise<Answer>): Promise<Answer>;
}

interface TriedRows<Row> {
  /** The ids that existed before. */
  before: readonly string[];
  /** Reads everything that exists now. */
  rows(): Promise<Row[]>;
  /** Describes a row in the same way as the `what` of an attempt. */
  describe(row: Row): string;
}

export function rememberTries<Row extends { id: string }>(
  name: string,
  { before, rows, describe }: TriedRows<Row>,
): Tries {
  const typed = typedText(`texting.tried.${name}`);
  const kept = pageState(`tried:${name}`, () => ({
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
    async findResult(wanted) {
      const open = kept.tries.filter(({ what }) => wanted === undefined || what === wanted);
      if (open.length === 0) return undefined;
      const isMade = (row: Row) => open.some(({ what, others }) => describe(row) === what && !others.includes(row.id));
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
