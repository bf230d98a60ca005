import type { Plugin } from "vite";

/** From a site with https, browsers refuse whatever comes without the s, unless it is this machine itself. */
const isAddress = (value: string): boolean =>
  /^(https|wss):\/\/|^(http|ws):\/\/(localhost|127\.0\.0\.1)\b/.test(value) && URL.canParse(value);

const isOrigin = (value: string): boolean => isAddress(value) && /^\w+:\/\/[^/?#]+\/?$/.test(value);

/** The other kind of key opens everything to everybody who reads the site's scripts. */
const isPublishable = (key: string): boolean =>
  !/^sb_secret_/.test(key) && !Buffer.from(key.split(".")[1] ?? "", "base64url").includes("service_role");

const RULES: Record<string, [suits: (value: string) => boolean, wanted: string]> = {
  VITE_BACKEND_URL: [isOrigin, "the service's address with nothing behind it, such as https://project.example.co"],
  VITE_BACKEND_KEY: [isPublishable, "the service's publishable key"],
  VITE_WEBSITE: [isOrigin, "an address with nothing behind it, such as https://www.example.com"],
  VITE_DISTRIBUTION: [(value) => ["direct", "play"].includes(value), "direct or play"],
  VITE_STORE_LISTING: [isAddress, "an address with https://"],
  VITE_HELP_CENTER: [(value) => ["on", "off"].includes(value), "on or off"],
  VITE_HOST_SCRIPT: [
    (value) => isAddress(value) || /^[./\w-]+\.js$/.test(value),
    "a .js file below the site, or an address with https://",
  ],
  VITE_HOST_ADDRESSES: [
    (value) => (value.match(/[^\s,]+/g) ?? []).every(isAddress),
    "a list of addresses with https:// and blanks between them",
  ],
  VITE_COMPLIANCE_POLICY_VERSION: [() => true, "a policy's version"],
};

/** What the build tool asks its environment for by itself. */
const OF_THE_TOOL = /^VITE_(CONFIG|DEBUG|DEPRECATION|USER)_/;

/** What is wrong with a build's settings, in a sentence for each. Their values may be secrets, and logs are kept. */
export function faultsIn(settings: Record<string, string>, needed: readonly string[] = []): string[] {
  return Object.entries(RULES).flatMap(([name, [suits, wanted]]) => {
    const value = settings[name] ?? "";
    if (value === "") return needed.includes(name) ? [`${name} is missing: it is ${wanted}.`] : [];
    return suits(value) ? [] : [`${name} isn't ${wanted}.`];
  });
}

/** Slips of the pen, or another project's: what builds the site may set such variables too. */
export const unknownIn = (settings: Record<string, unknown>): string[] =>
  Object.keys(settings).filter((name) => /^VITE_/.test(name) && !Object.hasOwn(RULES, name) && !OF_THE_TOOL.test(name));

/** A slip would quietly build another site than the one that was wanted. */
export const checkedSettings = (needed: readonly string[]): Plugin => ({
  name: "checked-settings",
  configResolved({ env, logger }) {
    for (const name of unknownIn(env)) logger.warn(`${name} is no setting of this site: it changes nothing.`);
    const faults = faultsIn(env, needed);
    if (faults.length === 0) return;
    for (const fault of faults) console.error(`✗ ${fault}`);
    process.exit(1);
  },
});
