import { founderRole } from "../account/founder-role";
import { announceNow, onPageEvent } from "../kit/events";
import { latest } from "../kit/latest";
import { findPublished, publish } from "../kit/publish";
import { recordOf } from "../kit/read";
import { isUnanswered } from "../kit/reason";

/** Whether this page shows texting, which is only for founders. The server checks each call itself. */
export interface TextingGate {
  granted(): boolean;
  serverGranted(): boolean;
  preview(): boolean;
  refresh(): Promise<void>;
  /** A host can choose the answers of `mock.ts` in place of the service. */
  mock?: boolean;
}

declare global {
  interface Window {
    RerozoraTextingGate?: TextingGate;
  }
}

let settling: Promise<void> = Promise.resolve();
/** Why the latest check got no answer, or null if it got one. A missing answer isn't a refusal. */
let unanswered: unknown = null;
export const gateFailure = (): unknown => unanswered;

/** Waits until the latest check has been answered, even if it began during this wait. */
export async function gateSettled(): Promise<void> {
  let last: Promise<void>;
  do {
    last = settling;
    await last;
  } while (last !== settling);
}

const isLocalPreview = (): boolean =>
  ["localhost", "127.0.0.1"].includes(location.hostname) &&
  new URLSearchParams(location.search).get("rpPhonePreview") === "1";

export function textingGate(): void {
  const checks = latest();
  const preview = isLocalPreview();
  let isGranted = false;

  const refresh = () => {
    settling = ask();
    return settling;
  };

  async function ask(): Promise<void> {
    const isLatest = checks.start();
    isGranted = false;
    announceNow("rerozora:rp-phone-gate");
    let failure: unknown = null;
    const answer = await isFounder(isLatest).catch((cause: unknown) => {
      if (isUnanswered(cause)) failure = cause;
      return false;
    });
    if (!isLatest()) return;
    isGranted = answer;
    unanswered = failure;
    announceNow("rerozora:rp-phone-gate");
  }

  const gate: TextingGate = {
    granted: () => isGranted || preview,
    serverGranted: () => isGranted,
    preview: () => preview,
    refresh,
  };
  publish("RerozoraTextingGate", gate);
  onPageEvent("rerozora:session", () => void refresh());
  onPageEvent("rerozora:account-changed", () => void refresh());
  void refresh();
}

async function isFounder(isLatest: () => boolean): Promise<boolean> {
  const backend = findPublished("RerozoraBackend");
  const distribution = String(window.RerozoraFrontendConfig?.distribution ?? "direct").toLowerCase();
  if (!backend || distribution === "play") return false;
  await backend.ready;
  const isCurrent = () => isLatest() && backend.user() !== null;
  if (!isCurrent()) return false;
  if ((await founderRole(backend)) !== "Owner" || !isCurrent()) return false;
  const { allowed, founder, rp_phone_enabled } = recordOf(await backend.edge("zeduzururizi-rp-phone", "access", {}));
  return isCurrent() && allowed === true && founder === true && rp_phone_enabled === true;
}
