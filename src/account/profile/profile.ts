import { looseTextOf, recordOf } from "../../kit/read";
import type { PublicProfile } from "../../service/account";
import { mayKeepOrTakeHandle } from "../handle";

/** A member's profile as their own page shows it. */
export interface AccountProfile extends PublicProfile {
  email: string;
}

export const NO_PROFILE: AccountProfile = { name: "", handle: "", email: "", bio: "", site: "", social: "" };
const PUBLIC_FIELDS = ["name", "handle", "bio", "site", "social"] as const satisfies (keyof PublicProfile)[];

/** Reads a copy that is stored on this device. */
export function readProfile(value: unknown): AccountProfile {
  const kept = recordOf(value);
  const profile = { ...NO_PROFILE };
  for (const field of Object.keys(NO_PROFILE) as (keyof AccountProfile)[]) profile[field] = looseTextOf(kept[field]);
  return profile;
}

/** The shown profile with the typed changes. Members often type an at sign before a handle, which isn't part of it. */
export function withTyped(shown: AccountProfile, typed: PublicProfile): AccountProfile {
  const profile = { ...shown };
  for (const field of PUBLIC_FIELDS) profile[field] = typed[field].trim();
  profile.handle = profile.handle.replace(/^@/, "");
  profile.social = profile.social.replace(/^@/, "");
  return profile;
}

export const profileProblem = (shown: AccountProfile, edited: AccountProfile): string | null =>
  mayKeepOrTakeHandle(edited.handle, shown.handle) ? null : "Handles use 3–24 letters, numbers or underscores.";

/** Only what was changed is sent, so that an edit made elsewhere in the meantime stays. */
export function changesOf(shown: AccountProfile, edited: AccountProfile): Partial<PublicProfile> {
  const changed = PUBLIC_FIELDS.filter((field) => edited[field] !== shown[field]);
  return Object.fromEntries(changed.map((field) => [field, edited[field]]));
}
