/*
 * Holds the configuration document in force, or `DEFAULT_CONFIG` if there is none. The constructor
 * takes a valid document from storage, `refresh` asks the loader for another, and `#judge` decides
 * whether that one replaces it. Reads go through `snapshot`, which drops an expired document first
 * and hands out a copy. The expiry timer does the same without a read, so that `onChange` hears of
 * it in time.
 */
import { jsonCopy } from "../../kit/json";
import { parseJson } from "../../kit/read";
import type { Store } from "../../kit/storage";
import { DEFAULT_CONFIG, isFeatureFlag, type RemoteConfigurationDocument, validConfig } from "./configuration-document";
import type { InstallationContext } from "./health-event";
import { inTime } from "./vocabulary";

export type ConfigurationStatus = "unavailable" | "cached" | "current" | "rejected" | "expired";
type InForce = RemoteConfigurationDocument | typeof DEFAULT_CONFIG;

export interface ConfigurationSnapshot {
  status: ConfigurationStatus;
  value: InForce;
}

export interface ConfigurationLoader {
  load(request: InstallationContext & { currentRevision: number }): unknown;
}

export interface RemoteConfigurationOptions {
  context: InstallationContext;
  transport?: ConfigurationLoader | null | undefined;
  storage?: Pick<Store, "read" | "write" | "remove"> | null;
  now?: () => number;
  onChange?: (snapshot: ConfigurationSnapshot) => void;
}

/** The longest time that a browser's timer can wait. */
const MAX_TIMER = 2_147_483_647;

/**
 * Loads the host's configuration document. It never replaces a document with an older one, and uses none that has
 * expired.
 */
export class RemoteConfiguration {
  readonly #options: Required<RemoteConfigurationOptions>;
  readonly #cacheKey: string;
  #inForce: InForce = DEFAULT_CONFIG;
  #status: ConfigurationStatus = "unavailable";
  /**
   * The number of the latest request. An answer counts only if its own number still equals this
   * one, so raising it is enough to cancel what is pending.
   */
  #request = 0;
  #expiry: ReturnType<typeof setTimeout> | undefined;

  constructor({ context, transport = null, storage = null, now = Date.now, onChange }: RemoteConfigurationOptions) {
    this.#options = { context, transport, storage, now, onChange: onChange ?? (() => {}) };
    this.#cacheKey = `sor-infrastructure-config-v1:${context.platform}:${context.distribution}`;
    const cached = parseJson(storage?.read(this.#cacheKey));
    if (validConfig(cached, context, now())) {
      this.#inForce = cached;
      this.#status = "cached";
    }
    this.scheduleExpiry();
  }

  snapshot(): ConfigurationSnapshot {
    const { expiresAt } = this.#inForce;
    // `reset` calls `snapshot` again, which ends there because the defaults are already in force
    // by then.
    if (expiresAt && expiresAt <= this.#options.now()) this.reset("expired");
    return { status: this.#status, value: jsonCopy(this.#inForce) };
  }

  /**
   * State and cache are cleared before `onChange` runs, so a listener that reads the configuration
   * sees the defaults, and the next page can't pick up the dropped document.
   */
  reset(status: ConfigurationStatus = "unavailable"): void {
    clearTimeout(this.#expiry);
    this.#inForce = DEFAULT_CONFIG;
    this.#status = status;
    this.#options.storage?.remove(this.#cacheKey);
    this.#options.onChange(this.snapshot());
  }

  scheduleExpiry(): void {
    clearTimeout(this.#expiry);
    const { expiresAt } = this.#inForce;
    if (!expiresAt) return;
    // At least 1 ms, so a document that has just run out is still dropped by the timer and not
    // within this call.
    const left = Math.min(MAX_TIMER, Math.max(1, expiresAt - this.#options.now()));
    this.#expiry = setTimeout(() => this.reset("expired"), left);
  }

  async refresh(): Promise<ConfigurationSnapshot> {
    const { context, transport } = this.#options;
    this.#request += 1;
    const mine = this.#request;
    if (!transport) return this.#keep();
    let answer: unknown;
    try {
      // Goes through `snapshot`, so an expired document is dropped first and its revision isn't
      // sent.
      const request = { ...context, currentRevision: this.snapshot().value.revision };
      // The async wrapper gives `inTime` a promise even if `load` returns a plain value.
      answer = await inTime((async () => transport.load(request))());
    } catch {
      // A failed request that has been overtaken must not touch the status, which belongs to the
      // newer one.
      return mine === this.#request ? this.#keep() : this.snapshot();
    }
    if (mine === this.#request) this.#judge(answer);
    return this.snapshot();
  }

  /** A feature is on unless the document turns it off. Unknown names are off. */
  flag(name: string): boolean {
    return isFeatureFlag(name) && this.snapshot().value.features[name] !== false;
  }

  /** Answers that are still to come are ignored. */
  destroy(): void {
    this.#request += 1;
    clearTimeout(this.#expiry);
  }

  #keep(): ConfigurationSnapshot {
    // A document that was "current" becomes "cached" here, since this refresh brought nothing to
    // confirm it.
    this.#status = this.#inForce.expiresAt ? "cached" : "unavailable";
    return this.snapshot();
  }

  #judge(answer: unknown): void {
    const { context, storage, now, onChange } = this.#options;
    const document = tryCopy(answer);
    // An equal revision is taken: with 3 in force, another 3 replaces it and 2 is rejected. After
    // a rejection the old document, its timer and its cache entry stay as they are.
    if (!validConfig(document, context, now()) || document.revision < this.snapshot().value.revision) {
      this.#status = "rejected";
      return;
    }
    this.#inForce = document;
    this.#status = "current";
    storage?.write(this.#cacheKey, JSON.stringify(document));
    // Replaces the old document's timer, which would otherwise end the new one too early.
    this.scheduleExpiry();
    onChange(this.snapshot());
  }
}

/** Copied before it is checked, so that the host can't change the document after the check. */
function tryCopy(answer: unknown): unknown {
  try {
    return jsonCopy(answer);
  } catch {
    return undefined;
  }
}
