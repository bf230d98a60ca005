/*
 * Drives one app update through its states, from a check through a download to the installation.
 * Each public step tests its preconditions first, then marks the manager busy, asks the host or
 * the web app, and turns the answer into a new state. Host answers are compared with fixed words
 * before they count, and a throw or an unexpected answer ends in "failed". All steps share one
 * snapshot object, which is changed in place and announced through onChange. A release has to be
 * found by check before download or an installation can start from it.
 */
import { jsonCopy } from "../../kit/json";
import { isRecord } from "../../kit/read";
import { type Release, readCheck } from "./release";
import { type ErrorCode, failure, inTime, isOneOf, safeCodeOf } from "./vocabulary";

export const UPDATE_STATES = Object.freeze([
  "unavailable",
  "up_to_date",
  "checking",
  "available",
  "downloading",
  "ready_to_install",
  "installing",
  "restart_required",
  "failed",
  "unsupported",
] as const);
export type UpdateState = (typeof UPDATE_STATES)[number];

/**
 * Patches are merged into this record, so a field that a step doesn't mention keeps its value.
 * That is how the release found by a check is still there when the package gets installed.
 */
export interface UpdateSnapshot {
  state: UpdateState;
  installedVersion: string;
  release: Release | null;
  progress: number | null;
  reason: ErrorCode | null;
}

/**
 * The percentage comes from the host, so it stays unknown until progress() has tested it.
 */
type OnProgress = (percent: unknown) => void;

/** The Android app or a desktop shell, which downloads, verifies and installs its updates. */
export interface NativeUpdates {
  platform: string;
  check?(): unknown;
  download?(request: { releaseId: string; onProgress: OnProgress }): unknown;
  install?(request: { releaseId: string; userInitiated: true }): unknown;
  requestPlayUpdate?(request: { mode: "flexible"; onProgress: OnProgress }): unknown;
  completePlayUpdate?(request: { userInitiated: true }): unknown;
}

/** Updates of the web app. All open pages change to the new version together. */
export interface WebUpdates {
  check?(): unknown;
  activate?(): unknown;
  ensureAllClientsSaved?(): unknown;
}

export interface UpdateOptions {
  platform?: string;
  bridge?: NativeUpdates | null | undefined;
  web?: WebUpdates | null | undefined;
  work?: { isSafe(): unknown };
  installedVersion?: string | undefined;
  onChange?: (snapshot: UpdateSnapshot) => void;
}

/** The platforms on which the host downloads the package itself. */
const DOWNLOADING = ["android-direct", "windows"];
/**
 * Answers that count as a finished installation, whichever way the package was installed.
 */
const INSTALLED = ["restart_required", "up_to_date"] as const;

/**
 * The state of an update of the app. The host does the work, and this class decides which step is allowed next. Nothing
 * is downloaded or installed while the page has unsaved work. A step that isn't allowed returns false and changes
 * nothing.
 */
export class UpdateManager {
  readonly #platform: string;
  readonly #bridge: NativeUpdates | null;
  readonly #web: WebUpdates | null;
  /**
   * Without a guard the constructor puts in one that answers false, so download and apply are then
   * refused.
   */
  readonly #work: { isSafe(): unknown };
  readonly #onChange: (snapshot: UpdateSnapshot) => void;
  /**
   * The one live record. The reference is readonly, but set() changes the fields.
   */
  readonly #value: UpdateSnapshot;
  #busy = false;
  /** Whether the host has verified the package that is ready to install. */
  #verified = false;

  constructor({ platform = "web", bridge, web, work, installedVersion, onChange }: UpdateOptions = {}) {
    this.#platform = platform;
    this.#bridge = bridge ?? null;
    this.#web = web ?? null;
    this.#work = work ?? { isSafe: () => false };
    this.#onChange = onChange ?? (() => {});
    this.#value = {
      state: "unavailable",
      installedVersion: installedVersion || "Unknown",
      release: null,
      progress: null,
      reason: "UNAVAILABLE",
    };
  }

  get busy(): boolean {
    return this.#busy;
  }

  /**
   * Callers get the result of jsonCopy instead of #value itself, which later steps go on changing.
   */
  snapshot(): UpdateSnapshot {
    return jsonCopy(this.#value);
  }

  /**
   * An unknown state returns undefined, with nothing changed or announced. The state is merged
   * last, so a state inside the patch can't override the argument.
   */
  set(state: UpdateState, patch: Partial<UpdateSnapshot> = {}): UpdateSnapshot | undefined {
    if (!isOneOf(UPDATE_STATES, state)) return undefined;
    Object.assign(this.#value, patch, { state });
    this.#onChange(this.snapshot());
    return this.snapshot();
  }

  /**
   * A bridge has to name the same platform as the manager: one that says "windows" doesn't count
   * as connected under "android-play".
   */
  connected(): boolean {
    if (this.#platform === "web") return typeof this.#web?.check === "function";
    return this.#bridge !== null && this.#bridge.platform === this.#platform;
  }

  /**
   * The comparison with true is strict, so a promise or another truthy value counts as unsafe,
   * just as a throw does.
   */
  safe(): boolean {
    try {
      return this.#work.isSafe() === true;
    } catch {
      return false;
    }
  }

  /**
   * Takes numbers from 0 to 100, both included. NaN, 101 and "50" are ignored, and the last known
   * progress stays. The state is passed on unchanged, so a report can't move the update forward.
   */
  progress(percent: unknown): void {
    if (typeof percent === "number" && percent >= 0 && percent <= 100)
      this.set(this.#value.state, { progress: percent });
  }

  /**
   * A call during another step starts no second request and returns the current snapshot. A failed
   * check doesn't reject: callers have to read the state and the reason.
   */
  async check(): Promise<UpdateSnapshot> {
    if (this.#busy) return this.snapshot();
    if (!this.connected()) return this.#become("unavailable", { reason: "UNAVAILABLE" });
    // The check may find a different release, so the verification of an earlier package must not
    // carry over to it.
    this.#verified = false;
    await this.#whileBusy(async () => {
      this.set("checking", { reason: null, progress: null });
      const host = this.#platform === "web" ? this.#web : this.#bridge;
      try {
        // The async wrapper turns a synchronous throw of the host into a rejection, so both reach
        // the catch below. Without an answer in 5000 ms, inTime throws the code "TIMEOUT", which
        // safeCodeOf keeps as the reason. An ordinary Error has no such code and becomes
        // "UPDATE_FAILED".
        const answer = readCheck(await inTime((async () => host?.check?.())()));
        // The null comes before the answer, so a release found earlier is cleared unless the new
        // answer brings its own. With "unsupported" the earlier release stays.
        this.#finish(answer.state, answer.state === "unsupported" ? {} : { release: null, ...answer });
      } catch (thrown) {
        this.#finish("failed", { reason: safeCodeOf(thrown, "UPDATE_FAILED") });
      }
    });
    return this.snapshot();
  }

  async download(): Promise<boolean> {
    const { state, release } = this.#value;
    const bridge = this.#bridge;
    const canDownload = DOWNLOADING.includes(this.#platform) && state === "available" && release !== null;
    // These tests come before the first change of state, so a refusal leaves the snapshot as it
    // was.
    if (this.#busy || !canDownload || !this.connected() || !bridge?.download || !this.safe()) return false;
    return this.#attempt(async () => {
      this.set("downloading", { progress: null });
      const { releaseId } = release;
      // Unlike the check, the download has no time limit. The manager stays busy until the host
      // settles.
      const answer = await this.#withProgress((onProgress) => bridge.download?.({ releaseId, onProgress }));
      // Both words must match exactly. The throw is caught in #attempt, which sets "failed", so
      // #verified stays false.
      if (!isRecord(answer) || answer.integrity !== "verified" || answer.signature !== "compatible") {
        throw failure("UPDATE_FAILED");
      }
      // Has to precede #finish, which announces the state at once: a listener that calls apply()
      // right then needs the flag.
      this.#verified = true;
      this.#finish("ready_to_install", { progress: 100 });
      return true;
    });
  }

  /**
   * Unsaved work is tested again here, because the member may have typed something since the
   * download.
   */
  async apply(): Promise<boolean> {
    if (this.#busy || !this.safe() || !this.connected()) return false;
    if (this.#platform === "web") return this.#activate();
    return this.#platform === "android-play" ? this.#updateFromStore() : this.#install();
  }

  async #activate(): Promise<boolean> {
    const web = this.#web;
    // Both functions are required: without a way to ask the other pages, the new version isn't
    // activated.
    if (this.#value.state !== "available" || !web?.activate || !web.ensureAllClientsSaved) return false;
    return this.#attempt(async () => {
      const allSaved = await web.ensureAllClientsSaved?.();
      // The member may have gone on writing while the other pages answered.
      if (allSaved !== true || !this.safe()) {
        // Announces the unchanged state, still "available", so listeners learn that the manager is
        // free and the member can try again.
        this.#finish(this.#value.state);
        return false;
      }
      this.set("installing");
      await web.activate?.();
      this.#finish("restart_required");
      return true;
    });
  }

  /**
   * Takes two calls of apply() if the store answers "ready_to_install": the first requests the
   * update, the second completes it. #verified plays no part on this path.
   */
  async #updateFromStore(): Promise<boolean> {
    const { state } = this.#value;
    const bridge = this.#bridge;
    if (state === "ready_to_install" && bridge?.completePlayUpdate) {
      return this.#installBy(() => bridge.completePlayUpdate?.({ userInitiated: true }), INSTALLED);
    }
    if (state !== "available" || !bridge?.requestPlayUpdate) return false;
    const request = () =>
      this.#withProgress((onProgress) => bridge.requestPlayUpdate?.({ mode: "flexible", onProgress }));
    return this.#installBy(request, ["cancelled", "ready_to_install", ...INSTALLED]);
  }

  async #install(): Promise<boolean> {
    const { state, release } = this.#value;
    const bridge = this.#bridge;
    // The state alone isn't enough, because set() is public and could have put it there without a
    // download.
    const isReady = DOWNLOADING.includes(this.#platform) && state === "ready_to_install" && this.#verified;
    if (!isReady || !release || !bridge?.install) return false;
    return this.#installBy(() => bridge.install?.({ releaseId: release.releaseId, userInitiated: true }), INSTALLED);
  }

  /**
   * Accepts an answer only if its state is in the expected list. With the store's list, { state:
   * "cancelled" } leads back to "available" and returns false, while { state: "restart_required" }
   * is kept and returns true. With INSTALLED, "cancelled" is a failure.
   */
  #installBy(run: () => unknown, expected: readonly ("cancelled" | UpdateState)[]): Promise<boolean> {
    return this.#attempt(async () => {
      this.set("installing");
      const answer = await run();
      const state = isRecord(answer) ? answer.state : undefined;
      if (!isOneOf(expected, state)) throw failure("UPDATE_FAILED");
      this.#finish(state === "cancelled" ? "available" : state);
      return state !== "cancelled";
    });
  }

  /** Any failure on the host's side leads to the state "failed". */
  async #attempt(work: () => Promise<boolean>): Promise<boolean> {
    // Stays false if the work throws, so callers see a failure as false and not as a rejection.
    let done = false;
    await this.#whileBusy(async () => {
      try {
        done = await work();
      } catch {
        this.#finish("failed", { reason: "UPDATE_FAILED" });
      }
    });
    return done;
  }

  async #whileBusy(work: () => Promise<void>): Promise<void> {
    this.#busy = true;
    try {
      await work();
    } finally {
      // Covers work that ends without reaching #finish, which would otherwise block later steps
      // for good.
      this.#busy = false;
    }
  }

  /**
   * Ends the work before the new state is announced: the panel then redraws itself and must not find the manager busy.
   */
  #finish(state: UpdateState, patch: Partial<UpdateSnapshot> = {}): void {
    this.#busy = false;
    this.set(state, patch);
  }

  #become(state: UpdateState, patch: Partial<UpdateSnapshot>): UpdateSnapshot {
    this.set(state, patch);
    return this.snapshot();
  }

  /** Ignores progress that the host reports after the work has ended. */
  async #withProgress(run: (onProgress: OnProgress) => unknown): Promise<unknown> {
    // Belongs to this one run, so a late report from an earlier download can't show up as progress
    // of the next.
    let isRunning = true;
    try {
      return await run((percent) => {
        if (isRunning) this.progress(percent);
      });
    } finally {
      isRunning = false;
    }
  }
}
