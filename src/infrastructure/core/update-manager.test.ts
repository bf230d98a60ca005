/*
 * Checks how `UpdateManager` gets from a check to an installed update on the web, Windows and
 * Android, and how `GenerationBoundary` turns a host's failures into codes. `managed` builds a
 * manager and records its states, and `native` adds a bridge for the same platform. The update
 * tests call `check` first, since downloading and applying need the release that it finds. Fake
 * timers let time limits pass without waiting.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from "vitest";
import { GenerationBoundary } from "./generation-boundary";
import { HealthMonitor } from "./health-monitor";
import { type NativeUpdates, UpdateManager, type UpdateOptions } from "./update-manager";

const release = { releaseId: "r1", version: "2.1.0", notes: "Faster." };
const available = { state: "available", release };
/**
 * Both values are needed. With another signature, the download below fails although the integrity
 * is verified.
 */
const verified = { integrity: "verified", signature: "compatible" };

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

/**
 * An object instead of a plain boolean, so that a test can change the answer while the manager is
 * at work.
 */
function managed(options: UpdateOptions, safe = { is: true }) {
  const states: string[] = [];
  // The caller's options are spread last, so they can replace `work` and `onChange`.
  const updates = new UpdateManager({
    work: { isSafe: () => safe.is },
    onChange: ({ state }) => states.push(state),
    ...options,
  });
  return { updates, states, safe };
}
const native = (platform: string, bridge: Partial<NativeUpdates>) =>
  managed({ platform, bridge: { platform, check: () => available, ...bridge } });

describe("a check", () => {
  // Each row gives a name, the host's answer and the part of the snapshot that has to match. The
  // extra `url` and the 4001 characters of notes break the rules of `validRelease`, which allows
  // three fields and 4000 characters.
  it.each<[string, () => unknown, object]>([
    ["nothing new", () => ({ state: "up_to_date" }), { state: "up_to_date", release: null, reason: null }],
    ["a release", () => available, { state: "available", release }],
    ["an extra field", () => ({ ...available, release: { ...release, url: "x" } }), { reason: "INVALID_RESPONSE" }],
    ["long notes", () => ({ ...available, release: { ...release, notes: "x".repeat(4001) } }), { state: "failed" }],
    ["nonsense", () => undefined, { state: "failed", reason: "INVALID_RESPONSE" }],
    ["silence", () => new Promise(() => {}), { state: "failed", reason: "TIMEOUT" }],
    [
      "a failure",
      () => {
        // The host's own error text must not become the reason, which is a fixed code.
        throw new Error("secret");
      },
      { state: "failed", reason: "UPDATE_FAILED" },
    ],
  ])("answered with %s", async (_, check, expected) => {
    const { updates } = managed({ web: { check } });
    // Not awaited yet, so the next call meets a check that is still running and reports "checking"
    // without waiting for it.
    const first = updates.check();
    expect((await updates.check()).state).toBe("checking");
    await vi.runAllTimersAsync();
    expect(await first).toMatchObject(expected);
    // Has to hold after failures and timeouts too, otherwise the manager would look busy for good.
    expect(updates.busy).toBe(false);
  });

  it("needs a host of the same platform", async () => {
    // The two Android platforms count as different, so this bridge isn't used although its `check`
    // would find a release.
    const { updates } = managed({
      platform: "android-play",
      bridge: { platform: "android-direct", check: () => available },
    });
    expect(await updates.check()).toMatchObject({
      state: "unavailable",
      reason: "UNAVAILABLE",
      installedVersion: "Unknown",
    });
  });
});

describe("an update", () => {
  it("of the web app waits until every page has saved, and isn't applied if the member has typed more", async () => {
    const activate = vi.fn();
    const safe = { is: true };
    // One answer for each call of `apply`. First a page hasn't saved. Then all have, but the
    // member's work becomes unsafe during the save, so safety must be checked after it as well.
    // The third time nothing stands in the way.
    const answers = [
      () => false,
      () => {
        safe.is = false;
        return true;
      },
      () => true,
    ];
    const web = { check: () => available, activate, ensureAllClientsSaved: () => answers.shift()?.() };
    const { updates } = managed({ web }, safe);
    await updates.check();
    // The elements are evaluated in order, so the number of activations is read after both
    // attempts.
    expect([await updates.apply(), await updates.apply(), activate.mock.calls.length]).toEqual([false, false, 0]);
    expect(updates.snapshot().state).toBe("available");
    // The second answer has left this false, and the last attempt would fail without the change.
    safe.is = true;
    expect(await updates.apply()).toBe(true);
    expect(updates.snapshot().state).toBe("restart_required");
  });

  it("is installed only if the host has verified the package that the last check has found", async () => {
    // The first download gets a signature that doesn't fit, the second gets a package that passes.
    const answers = [{ ...verified, signature: "other" }, verified];
    // Keeps the callback, so that the test can report progress after the download has ended.
    let count: (percent: unknown) => void = () => {};
    const install = vi.fn(() => ({ state: "restart_required" }));
    const { updates, states } = native("windows", {
      install,
      download({ onProgress }) {
        count = onProgress;
        // Only 42 is taken. 150 and -1 are out of range and "50" is a string, so the progress
        // still stands at 42 when the download fails.
        for (const percent of [42, 150, -1, "50"]) onProgress(percent);
        return answers.shift();
      },
    });
    await updates.check();
    expect(await updates.download()).toBe(false);
    expect(updates.snapshot()).toMatchObject({ state: "failed", reason: "UPDATE_FAILED", progress: 42 });
    // A package that failed verification can't be installed. It takes a new check and a new
    // download to go on.
    expect(await updates.apply()).toBe(false);
    await updates.check();
    expect(await updates.download()).toBe(true);
    // A late report must not pull the finished download back from 100 to 7.
    count(7);
    expect(updates.snapshot()).toMatchObject({ state: "ready_to_install", progress: 100 });
    expect(await updates.apply()).toBe(true);
    expect(install).toHaveBeenCalledWith({ releaseId: "r1", userInitiated: true });
    expect(states.at(-1)).toBe("restart_required");
  });

  it("from the store can be cancelled, and is completed on request", async () => {
    // After "cancelled" the release is available again, so the same update can be requested a
    // second time without a new check.
    const answers = ["cancelled", "ready_to_install"];
    const { updates } = native("android-play", {
      requestPlayUpdate: () => ({ state: answers.shift() }),
      // Reached by the third `apply`, when the update is ready. The rejection shows up as false
      // and the state "failed", and `apply` itself doesn't throw.
      completePlayUpdate: () => Promise.reject(new Error("store")),
    });
    await updates.check();
    expect([await updates.apply(), updates.snapshot().state]).toEqual([false, "available"]);
    expect([await updates.apply(), updates.snapshot().state]).toEqual([true, "ready_to_install"]);
    expect([await updates.apply(), updates.snapshot().state]).toEqual([false, "failed"]);
  });
});

describe("a generation request", () => {
  const yes = () => true;
  // The smallest adapter that is accepted: a request function and both validators. `isCommitted`
  // may be missing.
  const whole = { request: (): unknown => "reply", validateRequest: yes, validateResponse: yes };
  const refusing = (thrown: object) => ({
    ...whole,
    // Puts the given fields on an error with a message of its own, to show which of them get
    // through to the caller.
    request: () => Promise.reject(Object.assign(new Error("secret"), thrown)),
  });

  // A validator has to return exactly true, so the 1 is refused although it is truthy. An error's
  // known code replaces its message, and an unknown failure becomes REQUEST_FAILED but keeps its
  // `retryable`.
  it.each<[string, object | null, object]>([
    ["no host", null, { safeCode: "UNAVAILABLE" }],
    ["half a host", { request: yes }, { safeCode: "UNAVAILABLE" }],
    ["an invalid question", { ...whole, validateRequest: () => 1 }, { safeCode: "INVALID_RESPONSE" }],
    ["an invalid answer", { ...whole, validateResponse: () => false }, { safeCode: "INVALID_RESPONSE" }],
    ["a known failure", refusing({ safeCode: "ACCESS_DENIED" }), { message: "ACCESS_DENIED", retryable: false }],
    ["an unknown failure", refusing({ retryable: true }), { message: "REQUEST_FAILED", retryable: true }],
  ])("with %s fails with a code and no other details", async (_, adapter, expected) => {
    await expect(new GenerationBoundary({ adapter }).request("hi")).rejects.toMatchObject(expected);
  });

  it("counts as done only when the server has committed it", async () => {
    const told: string[] = [];
    const send = (batch: { status: string }[]) => told.push(...batch.map(({ status }) => status));
    const health = new HealthMonitor({ transport: { send }, consent: true });
    // Without `isCommitted` nothing proves that the server has stored the reply. The caller gets
    // the reply both times, and only the reported status differs: "completed", then "failed".
    for (const isCommitted of [yes, undefined]) {
      expect(await new GenerationBoundary({ adapter: { ...whole, isCommitted }, health }).request("hi")).toBe("reply");
    }
    await vi.runAllTimersAsync();
    expect(told).toEqual(["started", "completed", "started", "failed"]);
  });
});
