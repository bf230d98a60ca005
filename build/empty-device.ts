/**
 * Empties the browser's storage before each file of screen tests. Files that run one after another share a tab, and
 * which ones do so depends on the speed of the machine.
 */
localStorage.clear();
sessionStorage.clear();
for (const { name } of await indexedDB.databases())
  await new Promise<unknown>((done) => {
    const request = indexedDB.deleteDatabase(String(name));
    request.onsuccess = request.onerror = request.onblocked = done;
  });

export {};
