/*
 * Holds the fixed sentences of an offline story, which interface code reads through the StoryTexts
 * type; only the question before a deletion is worked out from counts.
 */
import { pluralize } from "../../kit/pluralize";
import type { StoryTexts } from "../model/types";

/** The sentences for a story that is kept in the browser. */
export const OFFLINE_TEXTS: StoryTexts = {
  saved: "Saved locally",
  later: "This browser is out of space. You can keep playing, but anything new will be lost when you close this page.",
  entrySaved: "Entry saved locally",
  // The first count includes the chosen message itself. With visible 3 and replies 2, the question
  // asks about 3 visible messages and 2 saved AI candidates.
  deletionQuestion: ({ visible, replies }) =>
    `Remove ${pluralize(visible, "visible message")} including this one, plus ${pluralize(replies, "saved AI candidate")} in this suffix? Automatic canon will be reconciled. Independent manual memories and world facts stay protected. This affects only this local preview RP.`,
  deleted: "Story suffix removed; canonical mock state reconciled.",
  saveEdit: "Save provisional edit",
  replyEdited: "AI edit saved as a provisional candidate.",
  copyQuestion: "Create an independent local synthetic copy. The original stays unchanged.",
  copied: "Local copy opened.",
  partlyCopied: "Partial local copy opened.",
  reloaded: "RP restored from local state; no generation or reset.",
};
