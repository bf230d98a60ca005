import { storedMemberId } from "../../backend/transport/session-storage";
import { recordOf } from "../../kit/read";

/**
 * After another member has signed in, Back can still lead to the addresses of the one before. This removes that
 * member's searches from them. When a visitor signs in, their search stays. This doesn't use `keepView`, because the
 * next change of the address would then have to wait.
 */
export function clearPreviousSearch(): void {
  const rerozoraMember = storedMemberId() ?? "";
  const state = recordOf(history.state);
  const before = state.rerozoraMember ?? "";
  if (before === rerozoraMember) return;
  const address = new URL(location.href);
  if (before) address.searchParams.delete("q");
  history.replaceState({ ...state, rerozoraMember }, "", address);
}
