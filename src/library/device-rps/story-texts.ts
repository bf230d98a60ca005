import { isolateBidi } from "../../kit/bidi";
import { pluralize } from "../../kit/pluralize";
import { type LocalRp, newestChat, type SavedChat } from "./device-rps";
import { type ShownMessage, shownMessage } from "./message-list";

/**
 * The texts on a story's page. Those of an imported story come from the story itself, and those of a sample say that it
 * is one.
 */
export interface StoryTexts {
  messageCount: number;
  recent: readonly ShownMessage[];
  noMessages: string;
  synopsis: string;
  /** The text in the synopsis editor when it opens. */
  editable: string;
  progress: string;
  details: string;
  bible: string;
}

const SAMPLE_SYNOPSIS =
  "A quiet cabin in the forest. A forced proximity that was supposed to be temporary, but some stories have a way of staying.";

/** `chats` are the conversations of this story. */
export function storyTextsOf(rp: LocalRp, chats: readonly SavedChat[]): StoryTexts {
  const { title, character, synopsis, worldBible } = rp;
  if (!rp.imported) {
    return {
      messageCount: 0,
      recent: [],
      noMessages: "This example has no messages yet. Its conversations are under Saved Chats.",
      synopsis: synopsis || SAMPLE_SYNOPSIS,
      editable: synopsis || SAMPLE_SYNOPSIS,
      progress: "Nothing has happened in this example yet.",
      details: `${isolateBidi(title)} · ${isolateBidi(character)}. Sample roleplay stored on this device.`,
      bible: worldBible || "This example has no World Bible.",
    };
  }
  const messages = newestChat(chats)?.messages ?? [];
  const count = pluralize(messages.length, "message");
  return {
    messageCount: messages.length,
    recent: messages.slice(-MESSAGES_SHOWN).map((message) => shownMessage(message, MAX_SHOWN_LENGTH)),
    noMessages: "This story has no messages.",
    synopsis: synopsis || "No synopsis yet.",
    editable: synopsis,
    progress: `${count} in the newest conversation. Scenes and timeline are not recorded for imported stories.`,
    details: `${isolateBidi(title)} · ${isolateBidi(character)}. Imported and stored on this device.`,
    bible: worldBible || "No World Bible has been added to this RP.",
  };
}

const MESSAGES_SHOWN = 4;
/** A transcript without blank lines is a single message, which can be very long. */
const MAX_SHOWN_LENGTH = 1500;
