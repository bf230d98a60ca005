/*
 * Supplies the wording for one way of keeping a story, as a plain object that satisfies
 * StoryWords. Nearly everything is fixed text; the question before a deletion is put together from
 * the counts it is given.
 */
import { counted } from "../../kit/counted";
import type { StoryWords } from "./types";

/** The sentences for a story that is kept on the service. */
export const SAVED_STORY: StoryWords = {
  saved: "Saved to your account",
  later: "No connection. Your changes are kept on this device and saved once it is back.",
  entrySaved: "Entry saved to your account",
  // With visible 3 and candidates 0, the question speaks of 3 messages in all. The candidates
  // check then yields false, which the filter drops before joining, so no stray word or double
  // space appears.
  deletionQuestion({ visible, candidates }) {
    return [
      visible > 1 ? `Delete this message and all that follows, ${visible} messages in all?` : "Delete this message?",
      candidates > 0 &&
        `Every version of a reply goes with it: ${counted(candidates, "saved reply", "saved replies")}.`,
      "What the story noted from here on goes, too, unless you have protected it.",
      "Memories and facts that you wrote yourself stay.",
    ]
      .filter(Boolean)
      .join(" ");
  },
  deleted: "Deleted, and with it what the story had noted from there on.",
  saveEdit: "Save edit",
  replyEdited: "Reply changed. It is part of the story once you go on.",
  copyQuestion: "Create a separate saved copy of this RP. The original stays unchanged.",
  copied: "Saved copy opened.",
  partlyCopied: "Saved partial copy opened.",
  reloaded: "Saved RP reloaded; no reply generated.",
};
