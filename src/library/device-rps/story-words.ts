import { apart } from "../../kit/direction";
import { type LocalRp, newestChat, type SavedChat, type TranscriptMessage } from "./device-rps";

/** What a story's page says of it. A story that was brought along speaks for itself; samples say that they are samples. */
export interface StoryWords {
  messageCount: number;
  recent: readonly { speaker: string; text: string }[];
  noMessages: string;
  synopsis: string;
  /** What the synopsis editor begins with. */
  editable: string;
  progress: string;
  details: string;
  bible: string;
}

const SAMPLE_SYNOPSIS =
  "A quiet cabin in the forest. A forced proximity that was supposed to be temporary, but some stories have a way of staying.";

/** `chats` are the story's own. */
export function wordsOf(rp: LocalRp, chats: readonly SavedChat[]): StoryWords {
  const { title, character, synopsis, worldBible } = rp;
  if (!rp.imported) {
    return {
      messageCount: 0,
      recent: [],
      noMessages: "No real messages connected. Open Saved Chats to manage demo conversations.",
      synopsis: synopsis || SAMPLE_SYNOPSIS,
      editable: synopsis || SAMPLE_SYNOPSIS,
      progress: "No real messages, scenes, or timeline are recorded for this demo RP.",
      details: `${apart(title)} · ${apart(character)}. Sample roleplay stored on this device.`,
      bible: worldBible || "No World Bible has been added to this demo RP.",
    };
  }
  const messages = newestChat(chats)?.messages ?? [];
  const count = `${messages.length} message${messages.length === 1 ? "" : "s"}`;
  return {
    messageCount: messages.length,
    recent: messages.slice(-LATEST).map(shownMessage),
    noMessages: "This story has no messages.",
    synopsis: synopsis || "No synopsis yet.",
    editable: synopsis,
    progress: `${count} in the newest conversation. Scenes and timeline are not recorded for imported stories.`,
    details: `${apart(title)} · ${apart(character)}. Imported and stored on this device.`,
    bible: worldBible || "No World Bible has been added to this RP.",
  };
}

const LATEST = 4;
/** A transcript without blank lines is one message, however long. */
const MOST_SHOWN = 1500;

/** Plain transcripts keep the speaker's name at the beginning of the text, where it says enough. */
function shownMessage({ speaker, content, role }: TranscriptMessage): { speaker: string; text: string } {
  const text = content.length > MOST_SHOWN ? `${content.slice(0, MOST_SHOWN)}…` : content;
  return { speaker: content.startsWith(`${speaker}:`) ? "" : speaker || (role === "user" ? "You" : ""), text };
}
