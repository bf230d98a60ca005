/*
 * Decides whether the founders' routes are open by asking the host's `authorize` function and
 * testing its answer. A refresh closes the gate, waits, then sets the links and announces the
 * outcome. It runs at setup and again when the account changes. The published object and the links
 * share one `isOpen`, so they agree.
 */
import { announceNow, onPageEvent } from "../../kit/events";
import { latest } from "../../kit/latest";
import { addPass } from "../../kit/passes";
import { publish } from "../../kit/publish";
import { isRecord, recordOf } from "../../kit/read";

/**
 * The routes that only founders may open. The installation's host decides that from what the server says of the member.
 */
export interface InternalAccess {
  canOpen(): boolean;
  isRestricted(route: string): boolean;
  /** Asks the host again. Until it has answered, the routes are closed. */
  refresh(): Promise<void>;
}

declare global {
  interface Window {
    RerozoraInternalAccess?: InternalAccess;
  }
}

const RESTRICTED = ["lab", "models", "references"];
/**
 * `join()` puts commas between the parts, which makes one selector list:
 * `[data-route="lab"],[data-route="models"]` and so on.
 */
const LINKS = RESTRICTED.map((route) => `[data-route="${route}"]`).join();

export function internalAccess(): void {
  const asked = latest();
  let isOpen = false;
  const showLinks = () => {
    for (const link of document.querySelectorAll<HTMLElement>(LINKS)) link.hidden = !isOpen;
  };
  async function refresh(): Promise<void> {
    const isLatest = asked.start();
    isOpen = false;
    showLinks();
    // A host that throws or rejects counts as null, which `allows` turns down, so a failure leaves
    // the routes closed.
    const answer = await authorisation().catch(() => null);
    // A newer refresh has begun, and this answer may be about the account before the change. The
    // newer one decides and announces.
    if (!isLatest()) return;
    isOpen = allows(answer);
    showLinks();
    announceNow("rerozora:internal-access-changed");
  }
  publish("RerozoraInternalAccess", {
    canOpen: () => isOpen,
    isRestricted: (route) => RESTRICTED.includes(route),
    refresh,
  });
  addPass("internal-links", showLinks);
  onPageEvent("rerozora:account-changed", () => void refresh());
  void refresh();
}

async function authorisation(): Promise<unknown> {
  const { authorize } = recordOf(window.RerozoraFrontendConfig?.internalAccess);
  return typeof authorize === "function" ? (authorize as () => unknown)() : null;
}

const allows = (answer: unknown): boolean =>
  isRecord(answer) &&
  answer.verified === true &&
  answer.founder === true &&
  Array.isArray(answer.capabilities) &&
  answer.capabilities.includes("beta_lab");
