/** One line of the notes: what stands under a key since its latest change, or that nothing does. */
export interface Note {
  key: string;
  text: string | null;
  /** The number of the change, and when it was made. */
  count: number;
  at: number;
}

export interface Notes {
  all(): Promise<Note[]>;
  put(note: Note): Promise<unknown>;
  forget(key: string): Promise<unknown>;
}

/** In a database of the browser, which has each note on the disk before it says that it is done. */
export function notesInDatabase(name: string): Notes {
  let opened: Promise<IDBDatabase> | undefined;

  const open = () =>
    new Promise<IDBDatabase>((done, fail) => {
      const asked = indexedDB.open(name, 1);
      asked.onupgradeneeded = () => asked.result.createObjectStore("notes", { keyPath: "key" });
      asked.onsuccess = () => done(asked.result);
      asked.onerror = () => fail(asked.error);
    });

  async function change<Result>(work: (notes: IDBObjectStore) => IDBRequest<Result>): Promise<Result> {
    opened ??= open();
    const transaction = (await opened).transaction("notes", "readwrite", { durability: "strict" });
    const asked = work(transaction.objectStore("notes"));
    return new Promise((done, fail) => {
      transaction.oncomplete = () => done(asked.result);
      transaction.onabort = () => fail(transaction.error);
    });
  }

  return {
    all: () => change<Note[]>((notes) => notes.getAll()),
    put: (note) => change((notes) => notes.put(note)),
    forget: (key) => change((notes) => notes.delete(key)),
  };
}
