import type { Page } from "../records";

/* How the social layer answers where the service says less. */

/** All there is, on one page. */
export const whole = <Item>(items: Item[]): Page<Item> => ({ items, nextCursor: null });

export async function done(work: Promise<unknown>): Promise<true> {
  await work;
  return true;
}
