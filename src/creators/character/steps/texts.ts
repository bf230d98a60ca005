import type { DraftTexts } from "../../shared/draft-page";

/** The later steps' messages about the draft. The first three word some of them differently. */
export const STEP_TEXTS: DraftTexts = {
  notKept: "Storage unavailable · Keep this page open",
  noRoom: "Your browser blocked draft storage. Nothing was uploaded.",
  noRoomForCopy: "Unable to store another copy of this draft.",
  copied: [
    "Draft saved ✓",
    "Your character is in My Drafts. While you’re signed in, your drafts also appear on your other devices, but without their pictures.",
  ],
  untitled: "Untitled Character",
  drafts: {
    intro: "Characters you’ve saved for later.",
    none: "No drafts yet. Tap Save Draft to create one.",
    about: (_, date) => `Updated ${date}`,
    discard: "Delete this draft?",
  },
  header: {
    intro: "Choose how decorative headers appear across the creator pages.",
    note: "Moonlit castle illustration",
  },
};

/** Says why the step before this one can't be opened while the device has no room. */
export const whyStepIsClosed = (step: number): string =>
  `Changes cannot safely follow you to Step ${step} until this browser permits local storage.`;
