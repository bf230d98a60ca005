import { accountStore } from "../../backend/account-store";
import { pageAddress } from "../../kit/address";
import { CHARACTER_LIBRARY_KEY } from "../../library/character-library";
import { chosenCast, showCast } from "../cast/chosen-cast";
import type { KeptDraft } from "../shared/kept-draft";
import type { Scenario } from "./record";

/** The page on which the cast is chosen. It leads back to the one that asks (`simple` or `cast`). */
export function chooserAddress(cast: readonly string[], creatorReturn: "simple" | "cast"): string {
  showCast(accountStore, cast);
  return pageAddress("index", { creatorReturn });
}

/** Takes over who was chosen there. The address forgets it, so that a reload doesn't choose them again. */
export function takeChosenCast(draft: KeptDraft<Scenario>): void {
  const address = new URL(location.href);
  if (!address.searchParams.has("castChosen")) return;
  if (accountStore.read(CHARACTER_LIBRARY_KEY) !== null) {
    draft.change(new Map([["carry.cast", chosenCast(accountStore).selected.map(String)]]));
  }
  address.searchParams.delete("castChosen");
  history.replaceState(history.state, "", address);
}
