/** The latest change under a key: its new text, or null if it was deleted. */
export interface LoggedChange {
  key: string;
  text: string | null;
  /** The number of the change, and when it was made. */
  count: number;
  at: number;
}

export interface ChangeLog {
  all(): Promise<LoggedChange[]>;
  put(change: LoggedChange): Promise<unknown>;
  forget(key: string): Promise<unknown>;
}

/** Keeps the log in a database of the browser. `put` and `forget` resolve only once the disk has their change. */
export function databaseChangeLog(name: string): ChangeLog {
  let opened: Promise<IDBDatabase> | undefined;

  const open = () =>
    new Promise<IDBDatabase>((done, fail) => {
      const request = indexedDB.open(name, 1);
      request.onupgradeneeded = () => request.result.createObjectStore("notes", { keyPath: "key" });
      request.onsuccess = () => done(request.result);
      request.onerror = () => fail(request.error);
    });

  async function change<Result>(work: (notes: IDBObjectStore) => IDBRequest<Result>): Promise<Result> {
    opened ??= open();
    const transaction = (await opened).transaction("notes", "readwrite", { durability: "strict" });
    const request = work(transaction.objectStore("notes"));
    return new Promise((done, fail) => {
      transaction.oncomplete = () => done(request.result);
      transaction.onabort = () => fail(transaction.error);
    });
  }

  return {
    all: () => change<LoggedChange[]>((notes) => notes.getAll()),
    put: (logged) => change((notes) => notes.put(logged)),
    forget: (key) => change((notes) => notes.delete(key)),
  };
}
