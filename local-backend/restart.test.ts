/*
 * Stores a member and an rp in a data folder, closes the backend and opens a second one on the
 * same folder, to check that nothing is lost or doubled.
 */
import { mkdtempSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { expect, test } from "vitest";
import { startBackend } from "./server";
import { localBackendAt } from "./testing";

test("members find everything again after a restart", async () => {
  const data = mkdtempSync(join(tmpdir(), "backend-"));
  try {
    const before = await startBackend({ data });
    const member = await localBackendAt(before.origin).newMember();
    const rp = await localBackendAt(before.origin).newRp(member);
    // Once this backend is closed, the second one can only know what the folder holds.
    await before.close();

    const after = await startBackend({ data });
    // The port can differ after a restart, so the client is new while the member keeps the old
    // session.
    const backend = localBackendAt(after.origin);
    // The session is still valid, and the library wasn't stored a second time.
    expect(await backend.edge(member, "zeduzururizi-core", "list_rps")).toMatchObject([{ id: rp }]);
    const titles = "select title from zeduzururizi_creator_content group by title having count(*) > 1";
    expect(await backend.sql(titles)).toEqual([]);
    await after.close();
  } finally {
    rmSync(data, { recursive: true, force: true });
  }
});
