import { isRecord } from "./read";

/**
 * Makes the random choices of a made-up evening: a test in which members do many things in a random order. The same
 * seed gives the same evening.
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
 * Runs a test with many made-up evenings: as many as `usual` or `EVENINGS` says, beginning with the seed
 * `FIRST_EVENING`. When one fails, the error has its seed and its diary.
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

/** Copies a value as the service returns it after storing it: with each record's fields in another order. */
export const asStored = <Value>(value: Value): Value =>
  JSON.parse(JSON.stringify(value ?? null), (_, each) =>
    isRecord(each) ? Object.fromEntries(Object.entries(each).toSorted()) : each,
  );
