import { isRecord } from "./read";

/**
 * Makes the random choices of a run: a test in which members do many things in a random order. The same seed gives the
 * same run.
 */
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
 * Runs a test many times with random choices: as often as `usual` or `RANDOM_RUNS` says, beginning with the seed
 * `FIRST_SEED`. If a run fails, the error has its seed and its log.
 */
export async function runRandomly(usual: number, run: (dice: Dice, log: string[]) => Promise<void>): Promise<void> {
  const { RANDOM_RUNS = usual, FIRST_SEED = 1 } = import.meta.env;
  for (let seed = Number(FIRST_SEED); seed < Number(FIRST_SEED) + Number(RANDOM_RUNS); seed += 1) {
    const log: string[] = [];
    await run(dice(seed), log).catch((failure: unknown) => {
      throw new Error([`Seed ${seed}: ${failure}`, ...log].join("\n"), { cause: failure });
    });
  }
}

/** Copies a value as the service returns it after storing it: with each record's fields in another order. */
export const asStored = <Value>(value: Value): Value =>
  JSON.parse(JSON.stringify(value ?? null), (_, each) =>
    isRecord(each) ? Object.fromEntries(Object.entries(each).toSorted()) : each,
  );
