import { accountStore } from "../backend/account-store";
import { OWNER_KEY } from "../backend/transport/account-data";
import { storedMember } from "../backend/transport/session-storage";
import { recordOf, wordOf } from "../kit/read";
import { changeJson, readJson, type Store } from "../kit/storage";

/** What every page can tell of a member without asking the service. */
export interface KnownMember {
  name: string;
  handle: string;
  email: string;
}

/** The profile of whoever owns the device's data; a visitor may have written one too. */
export const PROFILE_KEY = "rerozora-profile";

/**
 * Who is signed in, or null. Until the service has told this device their profile, they are called by what they signed
 * up with.
 */
export function knownMember(): KnownMember | null {
  const member = storedMember();
  if (!member) return null;
  const { id, email, metadata } = member;
  const kept = accountStore.read(OWNER_KEY) === id ? readJson(accountStore, PROFILE_KEY, recordOf) : {};
  const names = [kept.name, metadata.display_name, metadata.full_name, metadata.name, email.split("@")[0]];
  return {
    name: names.map((name) => wordOf(name)).find(Boolean) ?? "Account",
    handle: (wordOf(kept.handle) || wordOf(metadata.handle)).replace(/^@/, ""),
    email,
  };
}

/** Keeps for every page what was told of a member (of a visitor: null), as long as the device's data is theirs. */
export function keepForPages(member: string | null, told: object, store: Store = accountStore): void {
  if ((store.read(OWNER_KEY) ?? "") !== (member ?? "")) return;
  changeJson(store, PROFILE_KEY, recordOf, (kept) => ({ ...kept, ...told }));
}
