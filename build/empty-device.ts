/**
 * Each file of screens begins on a device that holds nothing. Files that run one after another share their tab, and
 * which these are depends on how fast the machine is.
 */
localStorage.clear();
sessionStorage.clear();
for (const { name } of await indexedDB.databases())
  await new Promise<unknown>((done) => {
    const asked = indexedDB.deleteDatabase(String(name));
    asked.onsuccess = asked.onerror = asked.onblocked = done;
  });

export {};
