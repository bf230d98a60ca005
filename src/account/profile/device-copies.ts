import { deviceStore, readJson, type Store, writeJson } from "../../kit/storage";
import { keepForPages } from "../known-member";
import { type AccountProfile, readProfile } from "./profile";

const GUEST_KEY = "rerozora.profile.guest.v2";
const copyKey = (member: string | null) => (member ? `rerozora.profile.v2.${member}` : GUEST_KEY);

/** The profile of a device on which nobody is signed in. */
export const guestProfile = (): AccountProfile => readJson(deviceStore, GUEST_KEY, readProfile);

/** Stores the profile for its owner, and for the other pages. Returns whether the device had room. */
export function keepProfile(member: string | null, profile: AccountProfile, store: Store = deviceStore): boolean {
  keepForPages(member, profile, store);
  return writeJson(store, copyKey(member), profile);
}
