import type { Backend } from "../../backend/client";
import type { Member } from "../../backend/transport/session";
import { loadProfile, saveProfile } from "../../service/account";
import { memberAccount } from "../member-account";
import { type AccountProfile, changesOf } from "./profile";

/** The member's profile as the service holds it. A first visit may have to set the account up. */
export async function storedProfile(backend: Backend, { email = "" }: Member): Promise<AccountProfile> {
  let stored = await loadProfile(backend);
  if (!stored) {
    const { isBlocked } = await memberAccount(backend);
    if (isBlocked) throw new Error("Finish account registration before editing your profile.");
    stored = await loadProfile(backend);
  }
  if (!stored) throw new Error("Profile setup is not ready yet. Please retry after registration.");
  return { ...stored, email };
}

/** Returns the profile as it is stored now: an edit counts only when the service says so. */
export async function storeProfile(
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
