/*
 * Maps the action names that callers send to handlers for device copies and the public profile,
 * which `functions` registers.
 */
import { pullCopies, pushCopy, removeCopy } from "../account/device-copies";
import { checkHandle, getProfile, updateProfile } from "../account/public-profile";
import type { Actions } from "../call";

export const accountSync: Actions = {
  pull: pullCopies,
  push: pushCopy,
  remove: removeCopy,
  get_profile: getProfile,
  update_profile: updateProfile,
  check_handle: checkHandle,
};
