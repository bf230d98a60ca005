/*
 * Supplies the wording for stories kept on the service, as fixed sentences plus one question that
 * is put together from counts.
 */
import { pluralize } from "../../kit/pluralize";
import type { StoryTexts } from "./types";

/** The sentences for a story that is kept on the service. */
export const ACCOUNT_TEXTS: StoryTexts = {
  saved: "Saved to your account",
  later: "Saved on this device. Your changes will sync when you’re back online.",
  entrySaved: "Entry saved to your account",
  // `visible` includes the message itself, so 1 asks about a single message and 3 names the total.
  // With `replies` at 0 the second entry is `false`, and the filter drops it before joining, which
  // avoids a stray "false" in the question.
  deletionQuestion({ visible, replies }) {
    return [
      visible > 1
        ? `Delete this message and everything after it (${visible} messages in total)?`
        : "Delete this message?",
      replies > 0 && `This includes ${pluralize(replies, "saved reply", "saved replies")}, counting every version.`,
      "Anything the story noted from here on will be deleted too, unless you protected it.",
      "Memories and facts you wrote yourself will stay.",
    ]
      .filter(Boolean)
      .join(" ");
  },
  deleted: "Deleted, along with what the story noted from there on.",
  saveEdit: "Save edit",
  replyEdited: "Reply changed. It becomes part of the story when you continue.",
  copyQuestion: "Create a separate saved copy of this RP. The original stays unchanged.",
  copied: "Saved copy opened.",
  partlyCopied: "Saved partial copy opened.",
  reloaded: "Saved RP reloaded; no reply generated.",
};
