/*
 * Picks the wording of the web search by whether the story is local, so that the screen and its
 * help say truthfully what happens to kept references. Callers get one set of texts and need not
 * check the story themselves.
 */
import type { RpChatApp } from "../app/app-types";

/**
 * The texts of the web search, which is only a demonstration. Replies use kept references only in the preview story.
 */
export const researchTexts = ({ model }: RpChatApp): typeof ACCOUNT_TEXTS =>
  model.isLocal ? PREVIEW_TEXTS : ACCOUNT_TEXTS;

/**
 * Its shape is the type of both sets: a text added here must also be added to the preview's.
 */
const ACCOUNT_TEXTS = {
  help: "Search results are synthetic examples. Live web search and verification are not connected.",
  note: "Preview: try a search to explore the result-selection flow. Live search is not connected; only clearly marked demo references can be kept.",
  destination: "None: replies don’t use it",
  keep: "Keep demo reference",
  kept: "Demo reference kept for now. Replies don’t use it. No canon, memories or World Bible were changed.",
};

/**
 * The annotation makes a missing or misspelled key a type error, while the wording may differ.
 */
const PREVIEW_TEXTS: typeof ACCOUNT_TEXTS = {
  help: "Offline design preview. Search results are synthetic examples. Live web search and verification will be connected during functional integration.",
  note: "Offline preview: try a search to explore the result-selection flow. Live search is not connected; only clearly marked demo references can be saved.",
  destination: "Next-reply research context",
  keep: "Use demo as RP context",
  kept: "Demo reference saved as supporting RP context. No canon, memories or World Bible were changed.",
};
