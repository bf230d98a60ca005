/*
 * Hands `methodPage` the kind, the words and the way back for a new character, so nothing is
 * decided here but what is specific to characters.
 */
import { accountStore } from "../../backend/account-store";
import { beginCharacter } from "../character/draft";
import { methodPage } from "./method-page";

/** The page that asks whether to create a character on one page or in steps. */
export const characterEntry = (): void =>
  methodPage({
    kind: "character",
    texts: {
      heading: "Create Character",
      lead: "Choose how you want to create your character.",
      simple: "Create a complete character with the essential details. Perfect if you want to get started quickly.",
      advanced: "Build a detailed character sheet with appearance, personality, life, skills and lore.",
      tip: "You can always edit your character later and switch between simple and advanced settings.",
      back: "Back",
    },
    // Runs when a way is chosen, not when the page opens. Its result must be passed on, as
    // `openCreator` leaves the page only on true.
    begin: () => beginCharacter(accountStore),
    before: "create",
  });
