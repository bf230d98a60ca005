import type { BibleEntry, RpData } from "./story-data";

/**
 * Notes that the member has deleted a row which the story wrote by itself. Otherwise the story would write it again, so
 * call this wherever rows are deleted. `kind` is the list that had the row.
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
