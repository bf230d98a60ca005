import { type Fields, isRecord, recordsOf, textOf, wordOf } from "../../../kit/read";

/** What was imported into a story: read only, and never of another story. */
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

/** A text with its white space drawn together. */
const plain = (value: unknown): string => wordOf(value).replace(/\s+/g, " ").trim();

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

/** Only the rows of this story's own imports; the screen reads nothing else. */
export function scopedImportData(
  currentRp: CurrentRp | undefined,
  given: { imports?: unknown; messages?: unknown; entries?: unknown; steps?: unknown },
): ImportedData {
  const imports = eligibleImports(currentRp, given.imports);
  const ids = new Set(imports.map(({ id }) => wordOf(id)));
  const own = (rows: unknown) =>
    (Array.isArray(rows) ? recordsOf(rows) : []).filter(
      (row) => ids.has(wordOf(row.importId)) && wordOf(row.rpId) === wordOf(currentRp?.id),
    );
  return { imports, messages: own(given.messages), entries: own(given.entries), steps: own(given.steps) };
}

/** Several items that lead to one record count once. */
export function countExtracted(items: readonly Fields[]): Record<ExtractedKind, number> {
  const counted = new Map(EXTRACTED.map(([kind]) => [kind, new Set<string>()]));
  items.forEach(({ kind, targetId, id }, at) => {
    counted.get(kind as ExtractedKind)?.add(wordOf(targetId) || wordOf(id) || `unlinked-${at}`);
  });
  return Object.fromEntries([...counted].map(([kind, ids]) => [kind, ids.size])) as Record<ExtractedKind, number>;
}

/** Describes an import without a word of what was said in it. */
export function summarizeImport(record: Fields, { messages, entries, steps }: Omit<ImportedData, "imports">): Fields {
  const its = (rows: readonly Fields[]) => rows.filter(({ importId }) => wordOf(importId) === wordOf(record.id));
  const { id, rpId, sourceType, sourceFilename, importedAt, status, originalDateRange = null } = record;
  return {
    importId: id,
    rpId,
    sourceType,
    sourceFilename,
    importedAt,
    status,
    originalDateRange,
    totalMessages: its(messages).length,
    counts: countExtracted(its(entries)),
    processingSteps: its(steps).length,
  };
}

export const summaryFile = (importId: unknown): string =>
  `rerozora-import-summary-${wordOf(importId)
    .replace(/[^\w-]/g, "")
    .slice(0, 50)}.json`;

/** The rows of a list that hold the words, none of which may be hidden ones. */
export const holding = (rows: readonly Fields[], search: string, ...names: string[]): Fields[] =>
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

export const isOpen = (row: Fields, target: string): boolean =>
  isRecord(row) && row.restricted !== true && textOf(wordOf(row[target])) !== "";
