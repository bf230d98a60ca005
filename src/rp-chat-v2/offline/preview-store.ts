import { isRecord, listOf, numberOf, parseJson, recordOf, textOf } from "../../kit/read";
import type { Store } from "../../kit/storage";
import type { GenerationEntry } from "./generation";
import type { MockServer, OperationReceipt } from "./mock-server";
import type { StoredStory } from "./stored-story";
import { type OfflineData, readStoredStory, readStoryData } from "./story-records";

export const PREVIEW_STORE = "sor-rp-preview-v1";

/** Everything that an offline chat keeps, as one record. Only the first three fields have to be there. */
export interface PreviewStore {
  rps: StoredStory[];
  meta: Record<string, OfflineData>;
  activeId: string;
  serial?: number;
  receipts?: [string, OperationReceipt][];
  generation?: [string, GenerationEntry][];
}

/** Returns null if nothing is stored, or nothing that can be read. */
export function readPreviewStore(store: Store): Required<PreviewStore> | null {
  const stored = recordOf(parseJson(store.read(PREVIEW_STORE)));
  const rps = listOf(stored.rps)
    .map(readStoredStory)
    .filter((story) => story !== null);
  const [first] = rps;
  if (!first) return null;
  const meta = recordOf(stored.meta);
  return {
    rps,
    meta: Object.fromEntries(rps.map(({ id }) => [id, readStoryData(meta[id])])),
    activeId: textOf(stored.activeId) || first.id,
    serial: numberOf(stored.serial),
    receipts: pairsOf(stored.receipts),
    generation: pairsOf(stored.generation),
  };
}

const pairsOf = <Value>(list: unknown): [string, Value][] =>
  listOf(list).filter((pair): pair is [string, Value] => Array.isArray(pair) && isRecord(pair[1]));

type StoredServer = Pick<MockServer, "rps" | "serial" | "receipts" | "generation">;

/** Leaves out replies that are still being written. They end with the page, and can be requested again. */
export const previewStoreText = (
  server: StoredServer,
  meta: ReadonlyMap<string, OfflineData>,
  activeId: string,
): string =>
  JSON.stringify({
    rps: [...server.rps.values()],
    meta: Object.fromEntries(meta),
    activeId,
    serial: server.serial,
    receipts: [...server.receipts],
    generation: [...server.generation].filter(([, { pending }]) => !pending),
  } satisfies PreviewStore);

/**
 * Forgets all answers but those to pending steps, which may be repeated. Returns false if there was nothing to forget.
 */
export function forgetAnswers({ receipts, generation }: StoredServer, pendingOperations: readonly string[]): boolean {
  const isNeeded = (key: string) =>
    pendingOperations.some((id) => key.endsWith(`:${id}`) || key.endsWith(`:${id}:generate`));
  const before = receipts.size + generation.size;
  for (const key of receipts.keys()) if (!isNeeded(key)) receipts.delete(key);
  for (const [key, { pending }] of generation) if (!pending && !isNeeded(key)) generation.delete(key);
  return receipts.size + generation.size < before;
}
