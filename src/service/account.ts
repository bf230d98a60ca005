import { pictureAddress } from "../kit/address";
import { isRecord, looseTextOf, recordOf, textOf } from "../kit/read";
import type { Service } from "./service";

/** The member's account, as the service reports it. */
export interface Account {
  /**
   * The member hasn't accepted the current policies, or the account is suspended: the service refuses nearly every
   * other call.
   */
  isBlocked: boolean;
  role: string;
  email: string;
  name: string;
  handle: string;
  bio: string;
  picture: string;
}

/** Loads the member's account. The service sets it up at the first call. */
export async function openAccount({ edge }: Service): Promise<Account> {
  const { blocked, role, user, profile } = recordOf(await edge("zeduzururizi-core", "bootstrap_account"));
  const { display_name, handle, bio, avatar_url } = recordOf(profile);
  return {
    isBlocked: blocked === true,
    role: textOf(role),
    email: textOf(recordOf(user).email),
    name: textOf(display_name),
    handle: looseTextOf(handle),
    bio: textOf(bio),
    picture: pictureAddress(avatar_url),
  };
}

/** A member's public profile. Every field is text, empty when it isn't set. */
export interface PublicProfile {
  name: string;
  handle: string;
  bio: string;
  site: string;
  social: string;
}

/** Null until the account has been set up. */
export const loadProfile = async ({ edge }: Service): Promise<PublicProfile | null> =>
  readProfile(await edge(PROFILES, "get_profile"));

/** The changed fields of a profile. Those that are left out stay as they are, and null empties one. */
type ProfileChanges = { [Field in keyof PublicProfile]?: string | null };

/** Returns the profile as it is stored now, or null when that isn't confirmed. */
export async function saveProfile({ edge }: Service, changes: ProfileChanges): Promise<PublicProfile | null> {
  const row = Object.entries(changes).map(([field, value]) => [STORED_AS[field as keyof PublicProfile], value]);
  return readProfile(await edge(PROFILES, "update_profile", Object.fromEntries(row)));
}

/** Whether this handle is free at the moment, and if not, why. */
export async function checkHandle({ edge }: Service, handle: string): Promise<{ available: boolean; reason: string }> {
  const { available, reason } = recordOf(await edge(PROFILES, "check_handle", { handle }));
  return { available: available === true, reason: textOf(reason) };
}

const PROFILES = "zeduzururizi-account-sync";

const STORED_AS: Readonly<Record<keyof PublicProfile, string>> = {
  name: "display_name",
  handle: "handle",
  bio: "bio",
  site: "website",
  social: "social_handle",
};

function readProfile(answer: unknown): PublicProfile | null {
  const { profile } = recordOf(answer);
  if (!isRecord(profile)) return null;
  const field = (name: keyof PublicProfile) => looseTextOf(profile[STORED_AS[name]]);
  return {
    name: field("name"),
    handle: field("handle"),
    bio: field("bio"),
    site: field("site"),
    social: field("social"),
  };
}
