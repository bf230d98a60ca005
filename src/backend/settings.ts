/**
 * Settings that are fixed when the site is built, each by an environment variable. Without any, the site talks to a
 * backend at its own address, as `npm start` serves it.
 */
const given = import.meta.env;

export const settings = {
  /** Address of the hosted backend project. */
  url: text(given.VITE_BACKEND_URL) || (typeof location === "undefined" ? "" : location.origin),
  /** Its publishable key, which is no secret: what a caller may do is decided by the member's own session. */
  publicKey: text(given.VITE_BACKEND_KEY) || "sb_publishable_local-development-key_000000000",
  /** Where the public website lives; links in mails sent from inside the app lead there. */
  website: text(given.VITE_WEBSITE) || (typeof location === "undefined" ? "" : location.origin),
  /** "direct" or "play": the one place that says which distribution this build is. */
  distribution: given.VITE_DISTRIBUTION === "play" ? "play" : "direct",
  storeListing: text(given.VITE_STORE_LISTING),
  /** Whether members see the help centre; until then the support page has a few short answers. */
  helpCenter: given.VITE_HELP_CENTER === "on",
  /** The registration policy that sign-up names to the service. */
  compliancePolicyVersion: text(given.VITE_COMPLIANCE_POLICY_VERSION) || "2026-01",
} as const;

function text(value: unknown): string {
  return typeof value === "string" ? value.trim().replace(/\/+$/, "") : "";
}
