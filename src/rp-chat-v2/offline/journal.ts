import { type Fields, isRecord, numberOf, parseJson, textOf } from "../../kit/read";
import type { Store } from "../../kit/storage";
import type { PendingContinuation, PendingDeletion } from "./transport";

/**
 * Keeps each step that is about to be sent, so that it can be repeated if its answer gets lost or the page ends. A
 * record is kept as soon as `put` returns. `get` returns its fields in the same order, since a repeated step is
 * compared as text.
 */
export interface RecoveryJournal {
  get(key: string): Fields | null;
  put(key: string, record: object): void;
  remove(key: string): void;
}

/** The reply of the latest turn that the member has chosen to see. */
export interface PreviewChoice {
  readonly turnId: string;
  readonly promptRevision: number;
  readonly id: string;
}

/** The journal of a controller that isn't given another one. It ends with the page. */
export class MemoryJournal implements RecoveryJournal {
  readonly #records = new Map<string, string>();

  get(key: string): Fields | null {
    return recordIn(this.#records.get(key));
  }

  put(key: string, record: object): void {
    this.#records.set(key, JSON.stringify(record));
  }

  remove(key: string): void {
    this.#records.delete(key);
  }
}

const JOURNAL_KEYS = "sor-preview-journal:";

export class StorageJournal implements RecoveryJournal {
  readonly #store: Store;

  constructor(store: Store) {
    this.#store = store;
  }

  get(key: string): Fields | null {
    return recordIn(this.#store.read(JOURNAL_KEYS + key));
  }

  put(key: string, record: object): void {
    this.#store.write(JOURNAL_KEYS + key, JSON.stringify(record));
  }

  remove(key: string): void {
    this.#store.remove(JOURNAL_KEYS + key);
  }
}

function recordIn(text: string | null | undefined): Fields | null {
  const record = parseJson(text);
  return isRecord(record) ? record : null;
}

/** What the journal has for a story. Records that can't be read count as missing. */
export const pendingIn = (journal: RecoveryJournal, rpId: string) => ({
  continuation: readContinuation(journal.get(continueKey(rpId))),
  deletion: readDeletion(journal.get(deleteKey(rpId))),
  choice: readChoice(journal.get(previewKey(rpId))),
});

export const continueKey = (rpId: string): string => `${rpId}:continue`;
export const deleteKey = (rpId: string): string => `${rpId}:delete`;
export const previewKey = (rpId: string): string => `${rpId}:preview`;

/** Returns the record itself, not a copy: a repeated step has to have its fields in the same order. */
function readContinuation(record: Fields | null): PendingContinuation | null {
  const isWhole = record && textOf(record.operationId) && (record.kind === "ai" || record.kind === "user");
  return isWhole && typeof record.content === "string" ? (record as unknown as PendingContinuation) : null;
}

const readDeletion = (record: Fields | null): PendingDeletion | null =>
  record && textOf(record.operationId) && textOf(record.messageId) ? (record as unknown as PendingDeletion) : null;

const readChoice = (record: Fields | null): PreviewChoice | null =>
  record && {
    turnId: textOf(record.turnId),
    promptRevision: numberOf(record.promptRevision, -1),
    id: textOf(record.id),
  };
