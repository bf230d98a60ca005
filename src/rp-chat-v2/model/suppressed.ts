import type { BibleEntry, RpData } from "./story-data";

/**
 * What the story wrote down by itself and the member deleted would be written again: whoever deletes rows says so here.
 * `kind` is the list that held it.
 */
export function suppress(data: Pick<RpData, "suppressed">, kind: string, row: BibleEntry): void {
  if (row.source === "automatic") data.suppressed = [...new Set([...(data.suppressed ?? []), nameOf(kind, row)])];
}

export const isSuppressed = (
  { suppressed = [] }: Pick<RpData, "suppressed">,
  kind: string,
  row: Pick<BibleEntry, "sourceVariantId" | "key">,
): boolean => suppressed.includes(nameOf(kind, row));

const nameOf = (kind: string, { sourceVariantId, key }: Pick<BibleEntry, "sourceVariantId" | "key">): string =>
  [kind, sourceVariantId, key].join(":");
