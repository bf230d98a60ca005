/*
 * Defines the remote configuration document and decides whether an unknown value is one.
 * `validConfig` first requires every top-level field and then applies one rule to each, with
 * `holdsOnly` refusing unknown names at each level. The defaults are not a valid document
 * themselves: they have no target and expired at 0.
 */
import { isRecord } from "../../kit/read";
import type { InstallationContext } from "./health-event";
import { isOneOf, isSafeId } from "./vocabulary";

/**
 * The settings that the installation's host can change at run time. A document with one invalid field is rejected as a
 * whole.
 */
export interface RemoteConfigurationDocument {
  schemaVersion: 1;
  revision: number;
  expiresAt: number;
  target: { platform: string; distribution: string };
  features: { [flag in FeatureFlag]?: boolean };
  maintenance: { message: string } | null;
  limits: { maxConcurrentOperations?: number };
  updates: { minimumVersion?: string; availableVersion?: string };
}

export const FEATURE_FLAGS = Object.freeze(["messaging", "social", "creatorPublishing"] as const);
export type FeatureFlag = (typeof FEATURE_FLAGS)[number];

/** Used as long as there is no valid document. */
export const DEFAULT_CONFIG: Readonly<Omit<RemoteConfigurationDocument, "target">> = Object.freeze({
  schemaVersion: 1,
  revision: 0,
  expiresAt: 0,
  features: Object.freeze({}),
  maintenance: null,
  limits: Object.freeze({}),
  updates: Object.freeze({}),
});

/**
 * One day in milliseconds: 24 × 60 × 60 × 1000.
 */
const MAX_LIFE = 86_400_000;
/**
 * Checked for presence separately, because `holdsOnly` looks only at the fields a value has and
 * would accept an empty record.
 */
const FIELDS = ["schemaVersion", "revision", "expiresAt", "target", "features", "maintenance", "limits", "updates"];

type Rule = (value: unknown) => boolean;
type Target = Pick<InstallationContext, "platform" | "distribution">;

export function validConfig(
  document: unknown,
  context: Target,
  now = Date.now(),
): document is RemoteConfigurationDocument {
  // Reading an unknown object can run its getters or proxy traps. A throw from one of them means
  // invalid, so callers get a plain yes or no.
  try {
    if (!isRecord(document) || !FIELDS.every((field) => Object.hasOwn(document, field))) return false;
    return holdsOnly(document, {
      schemaVersion: (value) => value === 1,
      revision: (value) => Number.isSafeInteger(value) && Number(value) >= 0,
      // With `now` at 1,000, valid values are above 1,000 and up to 86,401,000. A document
      // expiring exactly now is already too old. `Number.isFinite` also refuses numeric text.
      expiresAt: (value) => Number.isFinite(value) && Number(value) > now && Number(value) <= now + MAX_LIFE,
      // The count makes both fields mandatory: `{ platform }` alone would satisfy `holdsOnly`, but
      // has one key instead of two.
      target: (value) =>
        holdsOnly(value, {
          platform: (platform) => platform === context.platform,
          distribution: (distribution) => distribution === context.distribution,
        }) && Object.keys(value as object).length === 2,
      // An empty record is valid here, as it is for limits and updates, because each field in them
      // is optional.
      features: (value) => holdsOnly(value, Object.fromEntries(FEATURE_FLAGS.map((flag) => [flag, isBoolean]))),
      maintenance: (value) => value === null || isNotice(value),
      limits: (value) => holdsOnly(value, { maxConcurrentOperations: isOneToTen }),
      updates: (value) => holdsOnly(value, { minimumVersion: isSafeId, availableVersion: isSafeId }),
    });
  } catch {
    return false;
  }
}

/** Whether the value is a record whose fields are all known and valid. */
const holdsOnly = (value: unknown, rules: Record<string, Rule>): boolean =>
  isRecord(value) &&
  Object.entries(value).every(([name, each]) => Object.hasOwn(rules, name) && rules[name]?.(each) === true);

const isBoolean: Rule = (value) => typeof value === "boolean";
const isOneToTen: Rule = (value) => Number.isInteger(value) && Number(value) >= 1 && Number(value) <= 10;
/**
 * `message` has to be present, unlike the optional fields elsewhere. Empty text passes, and so
 * does text of exactly 500 UTF-16 units.
 */
const isNotice: Rule = (value) =>
  isRecord(value) &&
  Object.hasOwn(value, "message") &&
  holdsOnly(value, { message: (text) => typeof text === "string" && text.length <= 500 });

export const isFeatureFlag = (name: unknown): name is FeatureFlag => isOneOf(FEATURE_FLAGS, name);
