import { OWNER_KEY } from "../../backend/transport/account-data";
import { deviceStore, readJson, type Store, writeJson } from "../../kit/storage";
import { type AccountProfile, readProfile } from "./profile";

const GUEST_KEY = "rerozora.profile.guest.v2";
const copyKey = (member: string | null) => (member ? `rerozora.profile.v2.${member}` : GUEST_KEY);

/** The profile of a device on which nobody is signed in. */
export const guestProfile = (store: Store = deviceStore): AccountProfile => readJson(store, GUEST_KEY, readProfile);

/**
 * Keeps the profile under its owner's name. The copy that other pages read belongs to whoever owns the device's data
 * now, so it changes only for them.
 */
export function keepProfile(member: string | null, profile: AccountProfile, store: Store = deviceStore): boolean {
  if ((store.read(OWNER_KEY) ?? "") === (member ?? "")) writeJson(store, "rerozora-profile", profile);
  return writeJson(store, copyKey(member), profile);
}
