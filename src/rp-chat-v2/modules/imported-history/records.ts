import { type Fields, isRecord, looseTextOf, recordsOf, textOf } from "../../../kit/read";

/** The open story. Only what was imported into this story is shown, and it can't be changed. */
export interface CurrentRp {
  id: string;
  title?: string;
}

export const EXTRACTED = [
  ["characters", "Characters", "people"],
  ["locations", "Locations", "globe"],
  ["events", "Events", "clock"],
  ["memories", "Memories", "heart"],
  ["knowledge", "Knowledge", "book"],
] as const;
export type ExtractedKind = (typeof EXTRACTED)[number][0];

/** The value as a text, with single spaces between the words. */
const plain = (value: unknown): string => looseTextOf(value).replace(/\s+/g, " ").trim();

export function eligibleImports(currentRp: CurrentRp | undefined, imports: unknown): Fields[] {
  const rp = plain(currentRp?.id);
  const isEligible = (row: Fields) => plain(row.id) !== "" && plain(row.rpId) === rp && plain(row.sourceType) !== "";
  return rp && Array.isArray(imports) ? recordsOf(imports).filter(isEligible) : [];
}

export const shouldShowImportedHistory = (currentRp: CurrentRp | undefined, imports: unknown): boolean =>
  eligibleImports(currentRp, imports).length > 0;

export interface ImportedData {
  imports: Fields[];
  messages: Fields[];
  entries: Fields[];
  steps: Fields[];
}

/** The rows that belong to imports of this story. The screen gets no others. */
export function scopedImportData(
  currentRp: CurrentRp | undefined,
  given: { imports?: unknown; messages?: unknown; entries?: unknown; steps?: unknown },
): ImportedData {
  const imports = eligibleImports(currentRp, given.imports);
  const ids = new Set(imports.map(({ id }) => looseTextOf(id)));
  const own = (rows: unknown) =>
    (Array.isArray(rows) ? recordsOf(rows) : []).filter(
      (row) => ids.has(looseTextOf(row.importId)) && looseTextOf(row.rpId) === looseTextOf(currentRp?.id),
    );
  return { imports, messages: own(given.messages), entries: own(given.entries), steps: own(given.steps) };
}

/** Items that lead to the same record are counted once. */
export function countExtracted(items: readonly Fields[]): Record<ExtractedKind, number> {
  const counted = new Map(EXTRACTED.map(([kind]) => [kind, new Set<string>()]));
  items.forEach(({ kind, targetId, id }, at) => {
    counted.get(kind as ExtractedKind)?.add(looseTextOf(targetId) || looseTextOf(id) || `unlinked-${at}`);
  });
  return Object.fromEntries([...counted].map(([kind, ids]) => [kind, ids.size])) as Record<ExtractedKind, number>;
}

/** Describes an import without any text of the conversation. */
export function summarizeImport(record: Fields, { messages, entries, steps }: Omit<ImportedData, "imports">): Fields {
  const ofImport = (rows: readonly Fields[]) =>
    rows.filter(({ importId }) => looseTextOf(importId) === looseTextOf(record.id));
  const { id, rpId, sourceType, sourceFilename, importedAt, status, originalDateRange = null } = record;
  return {
    importId: id,
    rpId,
    sourceType,
    sourceFilename,
    importedAt,
    status,
    originalDateRange,
    totalMessages: ofImport(messages).length,
    counts: countExtracted(ofImport(entries)),
    processingSteps: ofImport(steps).length,
  };
}

export const summaryFile = (importId: unknown): string =>
  `rerozora-import-summary-${looseTextOf(importId)
    .replace(/[^\w-]/g, "")
    .slice(0, 50)}.json`;

/** The rows that have the search text in one of these fields. A search never finds restricted rows. */
export const searchRows = (rows: readonly Fields[], search: string, ...names: string[]): Fields[] =>
  rows.filter(
    (row) =>
      !search ||
      (row.restricted !== true &&
        names
          .map((name) => plain(row[name]))
          .join(" ")
          .toLowerCase()
          .includes(search.trim().toLowerCase())),
  );

export const canOpen = (row: Fields, target: string): boolean =>
  isRecord(row) && row.restricted !== true && textOf(looseTextOf(row[target])) !== "";
