import { accountStore } from "../../backend/account-store";
import { CHARACTER_LIBRARY_KEY } from "../../device/character-library";
import { pageAddress } from "../../kit/address";
import { chosenCast, selectCast } from "../cast/chosen-cast";
import type { CurrentDraft } from "../shared/current-draft";
import { cameFrom } from "../shared/step-back";
import { castFor } from "./cast";
import { beginScenario } from "./draft";
import type { Scenario } from "./record";
import { sheetsOnDevice } from "./sheets";

/** Selects the scenario's cast in the chooser and returns its address. The chooser leads back to the page that asks. */
export function chooserAddress(cast: readonly string[], creatorReturn: "simple" | "cast"): string {
  selectCast(accountStore, cast);
  return pageAddress("index", { creatorReturn, from: cameFrom() });
}

/** Puts the characters chosen there into the scenario. */
export function takeChosenCast(draft: CurrentDraft<Scenario>): void {
  if (!takeFromAddress("castChosen") || accountStore.read(CHARACTER_LIBRARY_KEY) === null) return;
  draft.change(new Map([["carry.cast", castFor(draft.now(), chosenCast(accountStore))]]));
}

/** Starts a new scenario for a member who comes from a published character, and returns that character's id. */
export function beginWithCharacter(): string {
  const character = takeFromAddress("character");
  if (character) beginScenario(accountStore);
  return character;
}

/** Adds a character of the library to the scenario's cast. */
export function addToCast(draft: CurrentDraft<Scenario>, character: string): void {
  const { cast } = draft.now().carry;
  const isKnown = sheetsOnDevice(accountStore).some(({ id }) => id === character);
  if (isKnown && !cast.includes(character)) draft.change(new Map([["carry.cast", [...cast, character]]]));
}

/** Reads a parameter of the address and removes it, so that a reload doesn't repeat what it asks for. */
function takeFromAddress(name: string): string {
  const address = new URL(location.href);
  const value = address.searchParams.get(name);
  if (value === null) return "";
  address.searchParams.delete(name);
  history.replaceState(history.state, "", address);
  return value;
}
