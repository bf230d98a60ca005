import { storedMemberId } from "../../backend/transport/session-storage";
import { recordOf } from "../../kit/read";

/**
 * Back leads the next member of a tab to the addresses of the one before. What was searched for there is for nobody
 * else's eyes; a visitor's search becomes theirs who signs in. It is written at once, and not by `keepView`, which
 * would let the member's own first choice on the page wait.
 */
export function othersSearch(): void {
  const rerozoraMember = storedMemberId() ?? "";
  const state = recordOf(history.state);
  const before = state.rerozoraMember ?? "";
  if (before === rerozoraMember) return;
  const address = new URL(location.href);
  if (before) address.searchParams.delete("q");
  history.replaceState({ ...state, rerozoraMember }, "", address);
}
