import { accountStore } from "../../backend/account-store";
import { CHARACTER_LIBRARY_KEY } from "../../device/character-library";
import { pageAddress } from "../../kit/address";
import { chosenCast, showCast } from "../cast/chosen-cast";
import type { KeptDraft } from "../shared/kept-draft";
import { cameFrom } from "../shared/step-back";
import { castFor } from "./cast";
import { beginScenario } from "./draft";
import type { Scenario } from "./record";
import { sheetsOn } from "./sheets";

/** The page on which the cast is chosen. It leads back to the one that asks (`simple` or `cast`). */
export function chooserAddress(cast: readonly string[], creatorReturn: "simple" | "cast"): string {
  showCast(accountStore, cast);
  return pageAddress("index", { creatorReturn, from: cameFrom() });
}

/** Takes over who was chosen there. */
export function takeChosenCast(draft: KeptDraft<Scenario>): void {
  if (!takeFromAddress("castChosen") || accountStore.read(CHARACTER_LIBRARY_KEY) === null) return;
  draft.change(new Map([["carry.cast", castFor(draft.now(), chosenCast(accountStore))]]));
}

/** Whoever comes from a published character means a new scenario with them, not the one that they have saved last. */
export function beginWithCharacter(): string {
  const character = takeFromAddress("character");
  if (character) beginScenario(accountStore);
  return character;
}

/** Adds them to whoever is there already. */
export function castAlso(draft: KeptDraft<Scenario>, character: string): void {
  const { cast } = draft.now().carry;
  const isKnown = sheetsOn(accountStore).some(({ id }) => id === character);
  if (isKnown && !cast.includes(character)) draft.change(new Map([["carry.cast", [...cast, character]]]));
}

/** What the address says of it. It forgets that, so that a reload doesn't do it again. */
function takeFromAddress(name: string): string {
  const address = new URL(location.href);
  const value = address.searchParams.get(name);
  if (value === null) return "";
  address.searchParams.delete(name);
  history.replaceState(history.state, "", address);
  return value;
}
