import type { Backend } from "../../backend/client";
import type { Member } from "../../backend/transport/session";
import { isRecord, recordOf } from "../../kit/read";
import { type AccountProfile, changesOf, profileFrom } from "./profile";

const SYNC = "zeduzururizi-account-sync";

/** The member's profile as the service holds it. A first visit may have to set the account up. */
export async function loadProfile({ edge }: Backend, member: Member): Promise<AccountProfile> {
  const ask = async () => recordOf(await edge(SYNC, "get_profile")).profile;
  let stored = await ask();
  if (!isRecord(stored)) {
    const { blocked } = recordOf(await edge("zeduzururizi-core", "bootstrap_account"));
    if (blocked === true) throw new Error("Finish account registration before editing your profile.");
    stored = await ask();
  }
  if (!isRecord(stored)) throw new Error("Profile setup is not ready yet. Please retry after registration.");
  return profileFrom(stored, member.email);
}

/** Answers the profile as it is stored now: an edit counts only when the service says so. */
export async function saveProfile(
  { edge }: Backend,
  shown: AccountProfile,
  edited: AccountProfile,
): Promise<AccountProfile> {
  const changes = changesOf(shown, edited);
  if (Object.keys(changes).length === 0) return shown;
  const { profile } = recordOf(await edge(SYNC, "update_profile", changes));
  if (!isRecord(profile)) throw new Error("The server did not confirm your profile changes.");
  return profileFrom(profile, shown.email);
}
