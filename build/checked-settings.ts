import type { Plugin } from "vite";

/** On a site with https, browsers load nothing from an address without it, except from this machine itself. */
const isAddress = (value: string): boolean =>
  /^(https|wss):\/\/|^(http|ws):\/\/(localhost|127\.0\.0\.1)\b/.test(value) && URL.canParse(value);

const isOrigin = (value: string): boolean => isAddress(value) && /^\w+:\/\/[^/?#]+\/?$/.test(value);

/** A secret key must not be in the site: everybody who reads its scripts could use it for everything. */
const isPublishable = (key: string): boolean =>
  !/^sb_secret_/.test(key) && !Buffer.from(key.split(".")[1] ?? "", "base64url").includes("service_role");

const RULES: Record<string, [suits: (value: string) => boolean, wanted: string]> = {
  VITE_BACKEND_URL: [isOrigin, "the service's address without a path, such as https://project.example.co"],
  VITE_BACKEND_KEY: [isPublishable, "the service's publishable key"],
  VITE_WEBSITE: [isOrigin, "an address without a path, such as https://www.example.com"],
  VITE_DISTRIBUTION: [(value) => ["direct", "play"].includes(value), "direct or play"],
  VITE_STORE_LISTING: [isAddress, "an https:// address"],
  VITE_HELP_CENTER: [(value) => ["on", "off"].includes(value), "on or off"],
  VITE_HOST_SCRIPT: [
    (value) => isAddress(value) || /^[./\w-]+\.js$/.test(value),
    "a .js file within the site, or an https:// address",
  ],
  VITE_HOST_ADDRESSES: [
    (value) => (value.match(/[^\s,]+/g) ?? []).every(isAddress),
    "a list of https:// addresses separated by spaces",
  ],
  VITE_COMPLIANCE_POLICY_VERSION: [() => true, "a policy's version"],
};

/** The build tool's own settings. */
const OF_THE_TOOL = /^VITE_(CONFIG|DEBUG|DEPRECATION|USER)_/;

/**
 * A sentence for each wrong setting. It doesn't contain the value, which may be a secret and would stay in the logs.
 */
export function faultsIn(settings: Record<string, string>, needed: readonly string[] = []): string[] {
  return Object.entries(RULES).flatMap(([name, [suits, wanted]]) => {
    const value = settings[name] ?? "";
    if (value === "") return needed.includes(name) ? [`${name} is missing: it should be ${wanted}.`] : [];
    return suits(value) ? [] : [`${name} isn't ${wanted}.`];
  });
}

/**
 * Settings that this site doesn't have. They may be misspelt, or belong to another project on the same build server.
 */
export const unknownIn = (settings: Record<string, unknown>): string[] =>
  Object.keys(settings).filter((name) => /^VITE_/.test(name) && !Object.hasOwn(RULES, name) && !OF_THE_TOOL.test(name));

/** Stops the build if a setting is wrong. Otherwise a mistake would silently build a different site. */
export const checkedSettings = (needed: readonly string[]): Plugin => ({
  name: "checked-settings",
  configResolved({ env, logger }) {
    for (const name of unknownIn(env)) logger.warn(`${name} isn't a setting of this site and has no effect.`);
    const faults = faultsIn(env, needed);
    if (faults.length === 0) return;
    for (const fault of faults) console.error(`✗ ${fault}`);
    process.exit(1);
  },
});
