import { announceNow } from "../kit/events";
import { publish } from "../kit/publish";
import { isRecord, recordOf } from "../kit/read";
import { deviceStore, readJson, type Store, writeJson } from "../kit/storage";

/** What the member allows beyond the strictly necessary. Everything optional is off until they turn it on. */
export interface ConsentRecord {
  schemaVersion: 1;
  necessary: true;
  analytics: boolean;
  advertising: boolean;
  marketing: boolean;
  diagnosticsNoticeVersion?: 1;
  updatedAt?: string;
}

export interface Consent {
  read(): ConsentRecord;
  save(value: unknown): Promise<ConsentRecord>;
  allows(category: string): boolean;
}

declare global {
  interface Window {
    RerozoraConsent?: Consent;
  }
}

const KEY = "rerozora.consent.2";
const DEFAULTS: ConsentRecord = {
  schemaVersion: 1,
  necessary: true,
  analytics: false,
  advertising: false,
  marketing: false,
};

function readConsent(stored: unknown): ConsentRecord {
  const known =
    isRecord(stored) &&
    stored.schemaVersion === 1 &&
    [stored.analytics, stored.advertising, stored.marketing].every((choice) => typeof choice === "boolean");
  return known ? { ...DEFAULTS, ...(stored as Partial<ConsentRecord>), necessary: true } : { ...DEFAULTS };
}

/** Only `true` counts as a yes. Anything else that the form sends is dropped. */
function newConsent(value: unknown, now: Date): ConsentRecord {
  const chosen = recordOf(value);
  return {
    ...DEFAULTS,
    analytics: chosen.analytics === true,
    advertising: chosen.advertising === true,
    marketing: chosen.marketing === true,
    ...(chosen.diagnosticsNoticeVersion === 1 ? { diagnosticsNoticeVersion: 1 as const } : {}),
    updatedAt: now.toISOString(),
  };
}

/** What the member has chosen about analytics, or null if they have never been asked. */
export const savedAnalyticsChoice = (store: Store): boolean | null =>
  store.read(KEY) === null ? null : readJson(store, KEY, readConsent).analytics;

function createConsent(store: Store): Consent {
  const read = () => readJson(store, KEY, readConsent);
  return {
    read,
    async save(value) {
      const record = newConsent(value, new Date());
      if (!writeJson(store, KEY, record)) {
        throw new Error("Your choices could not be saved on this device. Free up some space and try again.");
      }
      announceNow("rerozora:consent-changed", record);
      announceNow("rerozora:telemetry-consent", record.analytics);
      return record;
    },
    allows: (category) => Object.entries(read()).some(([name, value]) => name === category && value === true),
  };
}

export function consent(): void {
  const offered = createConsent(deviceStore);
  if (!publish("RerozoraConsent", offered)) return;
  window.addEventListener("storage", ({ key }) => {
    // The key is null when another tab has cleared the whole storage.
    if (key === KEY || key === null) announceNow("rerozora:consent-changed", offered.read());
  });
}
