import type { Page } from "../records";

/* Answers for operations where the service returns less than the social layer promises. */

/** Everything on a single page. */
export const singlePage = <Item>(items: Item[]): Page<Item> => ({ items, nextCursor: null });

export async function done(work: Promise<unknown>): Promise<true> {
  await work;
  return true;
}
