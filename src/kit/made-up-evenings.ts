import { isRecord } from "./read";

/** What chance decides in an evening that is made up for a test. The same seed tells the same one. */
export type Dice = ReturnType<typeof dice>;

function dice(seed: number) {
  let state = seed;
  const roll = (sides: number) => {
    state = (Math.imul(state, 1_103_515_245) + 12_345) >>> 0;
    return (state >>> 8) % sides;
  };
  return { roll, oneOf: <Each>(list: readonly Each[]): Each => list[roll(list.length)] as Each };
}

/**
 * Lives as many as are usual, or as `EVENINGS` says, and others from the seed `FIRST_EVENING` on. One that ends badly
 * tells its seed and its diary.
 */
export async function liveEvenings(usual: number, live: (dice: Dice, diary: string[]) => Promise<void>): Promise<void> {
  const { EVENINGS = usual, FIRST_EVENING = 1 } = import.meta.env;
  for (let seed = Number(FIRST_EVENING); seed < Number(FIRST_EVENING) + Number(EVENINGS); seed += 1) {
    const diary: string[] = [];
    await live(dice(seed), diary).catch((failure: unknown) => {
      throw new Error([`Seed ${seed}: ${failure}`, ...diary].join("\n"), { cause: failure });
    });
  }
}

/** As the service answers what was stored: a record's fields come in an order of its own. */
export const asStored = <Value>(value: Value): Value =>
  JSON.parse(JSON.stringify(value ?? null), (_, each) =>
    isRecord(each) ? Object.fromEntries(Object.entries(each).toSorted()) : each,
  );
