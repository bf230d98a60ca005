import type { Fields } from "../../kit/read";
import { recordOf, wordOf } from "../../kit/read";
import { mayKeepOrTakeHandle } from "../handle";

/** What a member tells about themselves. Every field is text, empty when it isn't set. */
export interface AccountProfile {
  name: string;
  handle: string;
  email: string;
  bio: string;
  site: string;
  social: string;
}

export type PublicField = Exclude<keyof AccountProfile, "email">;

/** The service's names for the fields that a member can change. */
const STORED_AS: Record<PublicField, string> = {
  name: "display_name",
  handle: "handle",
  bio: "bio",
  site: "website",
  social: "social_handle",
};
const PUBLIC_FIELDS = Object.keys(STORED_AS) as PublicField[];

export const NO_PROFILE: AccountProfile = { name: "", handle: "", email: "", bio: "", site: "", social: "" };

/** The service's record. What it leaves out is empty, never filled from an older copy. */
export function profileFrom(row: unknown, email = ""): AccountProfile {
  const stored = recordOf(row);
  const profile = { ...NO_PROFILE, email };
  for (const field of PUBLIC_FIELDS) profile[field] = wordOf(stored[STORED_AS[field]]);
  return profile;
}

/** A copy that this device has kept. */
export function readProfile(value: unknown): AccountProfile {
  const kept = recordOf(value);
  const profile = { ...NO_PROFILE };
  for (const field of Object.keys(NO_PROFILE) as (keyof AccountProfile)[]) profile[field] = wordOf(kept[field]);
  return profile;
}

/** The shown profile with what was typed; one at sign before a handle is how members write it, not part of it. */
export function withTyped(shown: AccountProfile, typed: Record<PublicField, string>): AccountProfile {
  const profile = { ...shown };
  for (const field of PUBLIC_FIELDS) profile[field] = typed[field].trim();
  profile.handle = profile.handle.replace(/^@/, "");
  profile.social = profile.social.replace(/^@/, "");
  return profile;
}

export const profileProblem = (shown: AccountProfile, edited: AccountProfile): string | null =>
  mayKeepOrTakeHandle(edited.handle, shown.handle) ? null : "Handles use 3–24 letters, numbers or underscores.";

/** Only what was changed is sent, so that an edit made elsewhere in the meantime stays. */
export function changesOf(shown: AccountProfile, edited: AccountProfile): Fields {
  const changed = PUBLIC_FIELDS.filter((field) => edited[field] !== shown[field]);
  return Object.fromEntries(changed.map((field) => [STORED_AS[field], edited[field]]));
}
