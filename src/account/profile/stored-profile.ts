import type { Backend } from "../../backend/client";
import type { Member } from "../../backend/transport/session";
import { loadProfile, saveProfile } from "../../service/account";
import { memberAccount } from "../member-account";
import { type AccountProfile, changesOf } from "./profile";

/** Loads the member's profile from the service. On a first visit, the service may have to set up the account first. */
export async function loadAccountProfile(backend: Backend, { email = "" }: Member): Promise<AccountProfile> {
  let stored = await loadProfile(backend);
  if (!stored) {
    const { isBlocked } = await memberAccount(backend);
    if (isBlocked) throw new Error("Finish account registration before editing your profile.");
    stored = await loadProfile(backend);
  }
  if (!stored) throw new Error("Profile setup is not ready yet. Please retry after registration.");
  return { ...stored, email };
}

/**
 * Saves the changes and returns the profile as the service has stored it. Throws if the service doesn't confirm that.
 */
export async function saveAccountProfile(
  backend: Backend,
  shown: AccountProfile,
  edited: AccountProfile,
): Promise<AccountProfile> {
  const changes = changesOf(shown, edited);
  if (Object.keys(changes).length === 0) return shown;
  const stored = await saveProfile(backend, changes);
  if (!stored) throw new Error("The server did not confirm your profile changes.");
  return { ...stored, email: shown.email };
}
