import { storedMemberId } from "../../backend/transport/session-storage";
import { recordOf } from "../../kit/read";

/**
 * After another member has signed in, Back can still lead to the addresses of the one before. This removes that
 * member's searches from them. When a visitor signs in, their search stays. The address is changed at once, not by
 * `keepView`, which would delay the member's first choice on the page.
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
