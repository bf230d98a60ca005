import { storedMemberId } from "../../backend/transport/session-storage";
import { recordOf } from "../../kit/read";

/**
 * Back leads the next member of a tab to the addresses of the one before. What was searched for there is for nobody else's
 * eyes; a visitor's search becomes theirs who signs in.
 */
export function othersSearch(): void {
  const rerozoraMember = storedMemberId() ?? "";
  const state = recordOf(history.state);
  const address = new URL(location.href);
  if (state.rerozoraMember && state.rerozoraMember !== rerozoraMember) address.searchParams.delete("q");
  history.replaceState({ ...state, rerozoraMember }, "", address);
}
