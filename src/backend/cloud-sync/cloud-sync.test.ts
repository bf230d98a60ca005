/*
 * Checks the choice that sync makes for a single key, then whole passes between devices in memory
 * and a fake account. In the passes, `deviceOf` makes a device that belongs to member "a", and
 * `pass` syncs it with the current `server`, so two devices passed in turn act as two devices of
 * one member. Tests step in through `isSafe`, `server.beforeAnswer` and a replaced `server.edge`,
 * which lets something happen between a request and its answer.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from "vitest";
import { memoryStore } from "../../kit/memory-store";
import { recoveryCopies } from "../recovery-copies";
import { SyncUnavailable } from "./account-copy";
import { type SyncEntry, syncAction } from "./decision";
import { fakeAccount } from "./fake-account";
import { fingerprint } from "./fingerprint";
import { syncOnce } from "./pass";

const DRAFT = "rerozora-draft";
const PERSONAS = "rerozora-personas";
const DRAFTS = "rerozora.preview.character.savedDrafts.v1";

// The exact strings matter because fingerprints are stored in the device's sync record. If they
// came out differently, stored hashes would no longer match unchanged values. A missing value
// stays null, so it can't be confused with an empty one.
it("gives different values different fingerprints", () => {
  expect([null, "", "abc"].map((value) => fingerprint(value))).toEqual([null, "0:45h", "3:3772q3"]);
});

describe("what happens to a key", () => {
  // The state that both sides last agreed on. A local value with another fingerprint has changed
  // here, and a copy with another time than "t1" has changed in the account.
  const synced: SyncEntry = { hash: fingerprint("old"), at: "t1" };
  const copy = (value: string, updated_at: string) => ({ value, updated_at });

  // The columns are the local value, the sync record, the account's copy and the expected action.
  // In the rows with `sent`, the copy "new" at "t2" matches a fingerprint that this device sent,
  // so it isn't another device's change: "newer" goes up with base "t2" instead of being replaced.
  it.each<[string, string | null, SyncEntry | undefined, ReturnType<typeof copy> | undefined, unknown]>([
    ["nothing anywhere", null, undefined, undefined, { do: "nothing" }],
    ["first value here", "new", undefined, undefined, { do: "push", value: "new", base: null }],
    ["same on the first sync", "old", undefined, copy("old", "t1"), { do: "remember", copy: copy("old", "t1") }],
    [
      "two values on the first sync",
      "new",
      undefined,
      copy("x", "t1"),
      { do: "take", copy: copy("x", "t1"), keepOwn: "new" },
    ],
    ["a new device", null, undefined, copy("x", "t1"), { do: "take", copy: copy("x", "t1"), keepOwn: null }],
    ["in step", "old", synced, copy("old", "t1"), { do: "nothing" }],
    ["changed here", "new", synced, copy("old", "t1"), { do: "push", value: "new", base: "t1" }],
    ["changed there", "old", synced, copy("x", "t2"), { do: "take", copy: copy("x", "t2"), keepOwn: null }],
    ["changed on both", "new", synced, copy("x", "t2"), { do: "take", copy: copy("x", "t2"), keepOwn: "new" }],
    ["changed alike on both", "x", synced, copy("x", "t2"), { do: "remember", copy: copy("x", "t2") }],
    ["deleted here", null, synced, copy("old", "t1"), { do: "remove", base: "t1" }],
    [
      "deleted here, changed there",
      null,
      synced,
      copy("x", "t2"),
      { do: "take", copy: copy("x", "t2"), keepOwn: null },
    ],
    ["deleted there", "old", synced, undefined, { do: "nothing" }],
    ["deleted on both", null, synced, undefined, { do: "nothing" }],
    [
      "sent, answer lost, changed again",
      "newer",
      { ...synced, sent: [fingerprint("new")] },
      copy("new", "t2"),
      { do: "push", value: "newer", base: "t2" },
    ],
    [
      "sent, answer lost, deleted",
      null,
      { ...synced, sent: [fingerprint("new")] },
      copy("new", "t2"),
      { do: "remove", base: "t2" },
    ],
  ])("%s", (_, local, known, row, action) => {
    expect(syncAction(local, known, row)).toEqual(action);
  });

  it("is left alone above the size that the account takes", () => {
    // The limit itself still goes up; one character more doesn't.
    expect(syncAction("x".repeat(1_900_000)).do).toBe("push");
    expect(syncAction("x".repeat(1_900_001)).do).toBe("too-large");
  });
});

describe("a pass", () => {
  let server: ReturnType<typeof fakeAccount>;
  // Read again at each `mayChangeDevice` call, so a test can change it between passes.
  let isSafe: boolean;
  afterEach(() => void vi.useRealTimers());
  beforeEach(() => {
    server = fakeAccount();
    isSafe = true;
  });

  const deviceOf = (values: Record<string, string> = {}, limit?: number) =>
    memoryStore({ "rerozora.account.owner": "a", ...values }, limit);
  const pass = (device: ReturnType<typeof deviceOf>) =>
    syncOnce("a", {
      device,
      // Looks up `server.edge` at each call, so a test can replace it even while a pass is
      // running.
      edge: (...call) => server.edge(...call),
      // Reads the owner anew each time. A test that writes "b" there during a call therefore makes
      // the running pass see that the member has gone.
      isTheirs: () => device.read("rerozora.account.owner") === "a",
      mayChangeDevice: () => isSafe,
    });

  it("leaves two devices that have changed the same library with one copy, and keeps the other as a backup", async () => {
    const one = deviceOf({ [DRAFT]: "v1" });
    const two = deviceOf();
    await pass(one);
    // The second device has no value of its own, so it takes "v1" and both now share a starting
    // point.
    expect(await pass(two)).toMatchObject({ changed: true });
    one.write(DRAFT, "from one");
    two.write(DRAFT, "from two");
    await pass(one);
    isSafe = false;
    // "from one" is already in the account, but the device may not be changed now. The pass only
    // reports that something is waiting and leaves "from two" in place.
    expect(await pass(two)).toMatchObject({ changed: false, waiting: true });
    expect(two.read(DRAFT)).toBe("from two");
    isSafe = true;
    expect(await pass(two)).toMatchObject({ changed: true, waiting: false });
    expect(two.read(DRAFT)).toBe("from one");
    expect(recoveryCopies(two).map((key) => two.read(key))).toEqual(["from two"]);
    // A further pass finds nothing to do, so the conflict is settled and doesn't come back.
    expect(await pass(two)).toEqual({ changed: false, waiting: false, tooLarge: false, problem: "" });
  });

  it("stores drafts before the creations that may replace them, since other tabs see one change at a time", async () => {
    for (const key of [DRAFT, DRAFTS]) server.put(key, "theirs");
    const device = deviceOf();
    const stored: string[] = [];
    // `push` returns the new length, which is above zero, so the key is noted and the write still
    // goes ahead with its own result.
    const write = (key: string, text: string) => stored.push(key) > 0 && device.write(key, text);
    await pass({ ...device, write });
    // The filter drops whatever else the pass writes. The account got the two keys in the opposite
    // order, so the result doesn't just repeat theirs.
    expect(stored.filter((key) => [DRAFT, DRAFTS].includes(key))).toEqual([DRAFTS, DRAFT]);
  });

  it("keeps a short scenario in My Drafts when the account's replaces it", async () => {
    const current = "rerozora-scenario-current";
    const device = deviceOf({ [current]: JSON.stringify({ id: 5, description: "A feast." }) });
    server.put(current, JSON.stringify({ id: 5, description: "A storm." }));
    server.put("rerozora-scenarios", JSON.stringify([{ id: 6, description: "A fair." }]));
    expect(await pass(device)).toMatchObject({ waiting: false });
    expect(device.read(current)).toContain("A storm.");
    const drafts = JSON.parse(device.read("rerozora-scenarios") ?? "[]");
    expect(drafts).toEqual([
      { id: expect.any(Number), description: "A feast.", status: "draft" },
      { id: 6, description: "A fair." },
    ]);
    // The account's scenario also has id 5 and is now the current one, so the rescued draft needs
    // an id of its own.
    expect(drafts[0].id).not.toBe(5);
  });

  it("deletes in the account what was deleted here, but nothing that was only stashed", async () => {
    const device = deviceOf({ [DRAFT]: "v1", [PERSONAS]: "p1" });
    await pass(device);
    // Another tab is about to put everything away: it has begun, and the owner is still named.
    device.write("rerozora.account.v1.a", "{}");
    // While the stash exists, a missing key may only have been put away. Both rows therefore have
    // to survive the next pass.
    device.remove(DRAFT);
    await pass(device);
    expect(server.rows.size).toBe(2);
    // With the stash gone and the owner still "a", the same missing key now counts as deleted.
    device.remove("rerozora.account.v1.a");
    await pass(device);
    expect([...server.rows.keys()]).toEqual([PERSONAS]);
  });

  it.each(["pull", "push"])("stops if the member's data is stashed during a %s", async (moment) => {
    const device = deviceOf({ [DRAFT]: "v2", [PERSONAS]: "p1" });
    server.put("rerozora-scenarios", "theirs");
    server.beforeAnswer = (action) => {
      if (action !== moment) return;
      device.write("rerozora.account.owner", "b");
      device.remove(DRAFT);
      // The keys vanish together with the owner, which must not be taken for deletions by member
      // "a".
      device.remove(PERSONAS);
    };
    expect(await pass(device)).toBeNull();
    expect(device.read("rerozora-scenarios")).toBeNull();
    expect(server.calls.filter((call) => call.startsWith("remove"))).toEqual([]);
    // Pulls aren't in this log. After a pull nothing more may be sent; in the other case the one
    // call is the push during which the owner changed, and the second key is no longer sent.
    expect(server.calls.length).toBe(moment === "pull" ? 0 : 1);
  });

  it("continues after a push without an answer, even if the page has changed the value since", async () => {
    const device = deviceOf({ [DRAFT]: "v1" });
    server.beforeAnswer = (action) => {
      if (action === "push") throw new Error("Failed to fetch");
    };
    expect(await pass(device)).toMatchObject({ problem: "Failed to fetch" });
    server.beforeAnswer = () => {};
    device.write(DRAFT, "v2");
    // If "v1" were taken for another device's change, it would replace "v2" and leave it as a
    // recovery copy. The two checks below rule that out.
    expect(await pass(device)).toMatchObject({ changed: false, problem: "" });
    expect(server.rows.get(DRAFT)?.value).toBe("v2");
    expect(recoveryCopies(device)).toEqual([]);
  });

  it("leaves alone what another tab has synced since its pull", async () => {
    const device = deviceOf({ [DRAFT]: "v1" });
    await pass(device);
    device.write(DRAFT, "v2");
    const { edge } = server;
    server.edge = async (...call) => {
      // Holds the answer with "v1" back while a second pass sends "v2". The original edge is
      // restored first, or the inner pass would end up in this function again.
      const answer = await edge.apply(server, call);
      server.edge = edge;
      await pass(device);
      return answer;
    };
    await pass(device);
    // By then the record says "v2" with a newer time. Judged by the old answer, the account would
    // seem to have changed to "v1", and "v2" would be lost.
    expect(device.read(DRAFT)).toBe("v2");
  });

  it("replaces nothing on a full device that it can't back up", async () => {
    const own = "x".repeat(500);
    // The value takes 500 of the 900, so a second copy of it can't fit, although the account's
    // short value would.
    const device = deviceOf({ [DRAFT]: own }, 900);
    server.put(DRAFT, "theirs");
    const problem = `Local ${DRAFT} cannot be safely backed up; sync has not overwritten it.`;
    expect(await pass(device)).toMatchObject({ changed: false, problem });
    expect(device.read(DRAFT)).toBe(own);
  });

  it("makes only one backup while the device has no room for the newer value", async () => {
    const device = deviceOf({ [DRAFT]: "mine" }, 900);
    server.put(DRAFT, "x".repeat(900));
    // The backup of "mine" fits, but the 900 characters from the account don't. Each pass fails at
    // the same point and must find the earlier backup instead of adding another.
    for (const _ of [1, 2, 3]) expect((await pass(device))?.problem).toContain("no room");
    expect(recoveryCopies(device)).toHaveLength(1);
    expect(device.read(DRAFT)).toBe("mine");
  });

  describe("with two different lists", () => {
    // `updated` is the same throughout, so entries with the same id are equal and the tests can
    // compare ids alone. The description repeats the id, which doubles the size of long ones.
    const list = (...ids: string[]) => JSON.stringify(ids.map((id) => ({ id, updated: "1", description: id })));
    const ids = (value: string | null | undefined) =>
      (JSON.parse(value ?? "[]") as { id: string }[]).map(({ id }) => id);
    const inAccount = () => ids(server.rows.get(DRAFTS)?.value);

    it("sends a device's changes while a form is open there, and shows the others' changes once it is closed", async () => {
      const device = deviceOf({ [DRAFTS]: list("a", "b") });
      await pass(device);
      device.write(DRAFTS, list("a", "b", "mine"));
      server.put(DRAFTS, list("b", "theirs"));
      isSafe = false;
      expect(await pass(device)).toMatchObject({ changed: false, waiting: true, problem: "" });
      // Both sides began with "a" and "b". The account has since lost "a" and gained "theirs", so
      // the joined list drops "a", keeps the account's order and adds "mine" at the end.
      expect([ids(device.read(DRAFTS)), inAccount()]).toEqual([
        ["a", "b", "mine"],
        ["b", "theirs", "mine"],
      ]);
      // What is written and deleted meanwhile counts too.
      device.write(DRAFTS, list("a", "mine", "later"));
      await pass(device);
      // "b" was deleted here and goes from the account, while "theirs" stays: this device has
      // never shown it, so its absence here is no deletion.
      expect(inAccount()).toEqual(["theirs", "mine", "later"]);
      isSafe = true;
      expect(await pass(device)).toMatchObject({ changed: true, waiting: false });
      expect(ids(device.read(DRAFTS))).toEqual(inAccount());
      // Joining the lists loses no entry, so no backup is needed.
      expect(recoveryCopies(device)).toEqual([]);
    });

    it("sends the changes of a full device and leaves its data complete", async () => {
      const device = deviceOf({ [DRAFTS]: list("mine") }, 500);
      server.put(DRAFTS, list("x".repeat(300)));
      for (const _ of [1, 2]) expect((await pass(device))?.problem).toContain("no room");
      // The account's entry alone is over 600 characters because its id is in it twice, so the
      // joined list can't fit in 500. It still reaches the account, and the second pass shows that
      // repeating this changes nothing.
      expect([ids(device.read(DRAFTS)), inAccount()]).toEqual([["mine"], ["x".repeat(300), "mine"]]);
    });

    it("keeps the joined list on the device if it is too large for the account", async () => {
      // Each list is a little over 1,000,000 characters and fits in the account. Joined they
      // exceed 2,000,000, above the limit of 1,900,000.
      const [mine, theirs] = ["m".repeat(500_000), "t".repeat(500_000)];
      const device = deviceOf({ [DRAFTS]: list(mine) });
      server.put(DRAFTS, list(theirs));
      expect(await pass(device)).toMatchObject({ changed: true, tooLarge: true });
      expect([ids(device.read(DRAFTS)), inAccount()]).toEqual([[theirs, mine], [theirs]]);
      expect(await pass(device)).toMatchObject({ changed: false, tooLarge: true });
    });

    it("changes nothing on a device where another member has signed in in the meantime", async () => {
      const device = deviceOf({ [DRAFTS]: list("mine") });
      server.put(DRAFTS, list("theirs"));
      server.beforeAnswer = (action) => {
        if (action !== "push") return;
        device.write("rerozora.account.owner", "b");
        device.write(DRAFTS, list("another member's"));
      };
      expect(await pass(device)).toBeNull();
      // The push was already on its way, so "mine" reaches the account of member "a". The joined
      // list must not be stored over the new member's.
      expect([ids(device.read(DRAFTS)), inAccount()]).toEqual([["another member's"], ["theirs", "mine"]]);
    });

    it("brings back nothing that another tab has deleted during the push", async () => {
      const device = deviceOf({ [DRAFTS]: list("a") });
      await pass(device);
      device.write(DRAFTS, list("a", "mine"));
      server.put(DRAFTS, list("a", "theirs"));
      const items = [...server.rows].map(([key, row]) => ({ key, ...row }));
      const { edge } = server;
      server.edge = async (...call) => {
        const answer = await edge.apply(server, call);
        if (call[1] !== "push") return answer;
        // The inner pass acts as another tab whose pull came before this push: it sees "a" and
        // "theirs", but not "mine".
        server.edge = async () => ({ items });
        device.write(DRAFTS, list("a"));
        await pass(device);
        server.edge = edge;
        return answer;
      };
      await pass(device);
      // The outer pass joined its list while "mine" still existed. Storing that list now would
      // undo the other tab's deletion.
      expect(ids(device.read(DRAFTS))).toEqual(["a", "theirs"]);
      // Another device deletes what it has taken, and this one has deleted its own.
      server.put(DRAFTS, list("a", "mine"));
      await pass(device);
      expect([ids(device.read(DRAFTS)), inAccount()]).toEqual([["a"], ["a"]]);
    });

    it("recognises deleted entries from the record of an older version of the app", async () => {
      const at = server.put(DRAFTS, list("a", "b")).get(DRAFTS)?.updated_at;
      const older = { [DRAFTS]: { hash: fingerprint(list("a", "b")), at } };
      const device = deviceOf({ [DRAFTS]: list("a", "b"), "rerozora.sync.a": JSON.stringify(older) });
      // The older record has a hash but no list of entries. The value still matches that hash
      // here, so this pass can learn that "a" and "b" were on both sides. Otherwise "b", deleted
      // below, would look like a new entry from the account.
      await pass(device);
      device.write(DRAFTS, list("a", "mine"));
      server.put(DRAFTS, list("a", "b", "theirs"));
      await pass(device);
      expect(ids(device.read(DRAFTS))).toEqual(["a", "theirs", "mine"]);
    });
  });

  it("stops waiting for a server that never answers, so that the next pass can begin", async () => {
    vi.useFakeTimers();
    server.edge = () => new Promise(() => {});
    // The expectation is attached before the clock moves. Otherwise the pass would reject with
    // nothing to handle it.
    const ended = expect(pass(deviceOf())).rejects.toThrow("The server did not answer in time.");
    // As long as `CALL_TIMEOUT` in `account-copy.ts`.
    await vi.advanceTimersByTimeAsync(60_000);
    await ended;
  });

  it.each([
    ["Resource NOT FOUND", SyncUnavailable],
    ["Failed to fetch", Error],
  ])("distinguishes a server without syncing from one that fails: %s", async (message, kind) => {
    server.beforeAnswer = () => {
      throw new Error(message);
    };
    const failure = await pass(deviceOf({ [DRAFT]: "v1" })).catch((thrown: unknown) => thrown);
    expect(failure).toBeInstanceOf(kind);
    // `SyncUnavailable` is itself an `Error`, so the check above would accept it in the second
    // case too.
    expect(failure instanceof SyncUnavailable).toBe(kind === SyncUnavailable);
  });
});
