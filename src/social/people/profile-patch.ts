import type { ProfilePatch } from "../data";
import type { PublicUserProfile } from "../records";

export interface TypedProfile {
  displayName: string;
  handle: string;
  bio: string;
  website: string;
  avatarUrl: string | null;
}

export type EditedProfile = Pick<PublicUserProfile, "displayName" | "handle" | "bio" | "website" | "avatarUrl">;

/**
 * Returns only what the member has changed. A profile may be loaded without texts that the account has, so an empty
 * field that wasn't touched must not delete them.
 */
export function patchOf(before: EditedProfile, typed: TypedProfile): ProfilePatch {
  const [bio, website] = [typed.bio.trim(), typed.website.trim()];
  return {
    ...(typed.displayName !== before.displayName && { displayName: typed.displayName }),
    ...(typed.handle !== before.handle && { handle: typed.handle }),
    ...(bio !== (before.bio ?? "").trim() && { bio }),
    ...(website !== (before.website ?? "").trim() && { website: website || null }),
    ...(typed.avatarUrl !== before.avatarUrl && { avatarUrl: typed.avatarUrl }),
  };
}

/** The message after saving. The service may have saved the texts but not the picture. */
export const messageAfterSaving = (
  patch: ProfilePatch,
  before: Pick<PublicUserProfile, "avatarUrl">,
  after: Pick<PublicUserProfile, "avatarUrl">,
): string =>
  patch.avatarUrl !== undefined && after.avatarUrl === before.avatarUrl
    ? "Profile saved. You can’t change your picture yet."
    : "Profile saved.";
