import { accountStore } from "../backend/account-store";
import { OWNER_KEY } from "../backend/transport/account-data";
import { storedMember } from "../backend/transport/session-storage";
import { looseTextOf, recordOf } from "../kit/read";
import { changeJson, readJson, type Store } from "../kit/storage";

/** What every page knows about a member without asking the service. */
export interface KnownMember {
  name: string;
  handle: string;
  email: string;
  picture: string;
}

/** The key for the profile of the device's owner, who can be a member or a visitor. */
export const PROFILE_KEY = "rerozora-profile";

/** The signed-in member, or null. Until this device has loaded their profile, the names from their sign-up are used. */
export function knownMember(): KnownMember | null {
  const member = storedMember();
  if (!member) return null;
  const { id, email, metadata } = member;
  const kept = accountStore.read(OWNER_KEY) === id ? readJson(accountStore, PROFILE_KEY, recordOf) : {};
  const names = [kept.name, metadata.display_name, metadata.full_name, metadata.name, email.split("@")[0]];
  return {
    name: names.map((name) => looseTextOf(name)).find(Boolean) ?? "Account",
    handle: (looseTextOf(kept.handle) || looseTextOf(metadata.handle)).replace(/^@/, ""),
    email,
    picture: looseTextOf(kept.picture),
  };
}

/** Stores facts about a member (null for a visitor) for all pages, as long as the device's data is theirs. */
export function keepForPages(member: string | null, facts: object, store: Store = accountStore): void {
  if ((store.read(OWNER_KEY) ?? "") !== (member ?? "")) return;
  changeJson(store, PROFILE_KEY, recordOf, (kept) => ({ ...kept, ...facts }));
}
