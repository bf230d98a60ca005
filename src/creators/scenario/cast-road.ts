import { accountStore } from "../../backend/account-store";
import { pageAddress } from "../../kit/address";
import { CHARACTER_LIBRARY_KEY } from "../../library/character-library";
import { chosenCast, showCast } from "../cast/chosen-cast";
import type { KeptDraft } from "../shared/kept-draft";
import { beginScenario } from "./draft";
import type { Scenario } from "./record";

/** The page on which the cast is chosen. It leads back to the one that asks (`simple` or `cast`). */
export function chooserAddress(cast: readonly string[], creatorReturn: "simple" | "cast"): string {
  showCast(accountStore, cast);
  return pageAddress("index", { creatorReturn });
}

/** Takes over who was chosen there. */
export function takeChosenCast(draft: KeptDraft<Scenario>): void {
  if (!takeFromAddress("castChosen") || accountStore.read(CHARACTER_LIBRARY_KEY) === null) return;
  draft.change(new Map([["carry.cast", chosenCast(accountStore).selected.map(String)]]));
}

/** Whoever comes from somebody else's character means a new scenario, not the one that they have saved last. */
export function beginFromCharacter(): void {
  if (takeFromAddress("character")) beginScenario(accountStore);
}

/** Whether the address asks for it. It forgets that, so that a reload doesn't do it again. */
function takeFromAddress(name: string): boolean {
  const address = new URL(location.href);
  if (!address.searchParams.has(name)) return false;
  address.searchParams.delete(name);
  history.replaceState(history.state, "", address);
  return true;
}
