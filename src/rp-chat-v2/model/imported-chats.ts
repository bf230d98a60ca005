import { accountStore } from "../../backend/account-store";
import { type Fields, looseTextOf, recordsOf, textOf } from "../../kit/read";
import { readJson } from "../../kit/storage";
import { SAVED_CHATS_KEY, storedRows } from "../../library/device-rps/device-rps";
import type { ConnectedRpModel } from "./types";

/** Transcripts that the member imported on this device for this story. */
export const importedChats = (rpId: string): Fields[] =>
  readJson(accountStore, SAVED_CHATS_KEY, (chats) =>
    recordsOf(storedRows(chats)).filter(
      (chat) => chat.imported === true && looseTextOf(chat.rpId) === rpId && recordsOf(chat.messages).length > 0,
    ),
  );

/** Screens offer the imported history only if there is one. */
export const hasRpImportedHistory = ({ model }: { model: Pick<ConnectedRpModel, "activeId"> }): boolean =>
  importedChats(model.activeId).length > 0;

/**
 * The imported transcripts in the form that the Imported RP History takes. A message without a speaker's name has "You"
 * or "Story" instead.
 */
export function importedHistory(currentRp: { id: string; title: string }) {
  const rpId = currentRp.id;
  const chats = importedChats(rpId);
  return {
    currentRp,
    imports: chats.map((chat) => ({
      id: looseTextOf(chat.id),
      rpId,
      sourceType: textOf(chat.sourceType) || "Local transcript",
      sourceFilename: textOf(chat.sourceFilename),
      importedAt: chat.updated,
      status: "completed",
      messageCount: recordsOf(chat.messages).length,
    })),
    messages: chats.flatMap((chat) =>
      recordsOf(chat.messages).map(({ role, speaker, content, storyTime }, index) => {
        const name = textOf(speaker) || (role === "user" ? "You" : "Story");
        return {
          id: `${looseTextOf(chat.id)}:source:${index}`,
          importId: looseTextOf(chat.id),
          rpId,
          index,
          role: name,
          speaker: name,
          content: withoutSpeaker(textOf(content), name),
          storyTime: textOf(storyTime),
        };
      }),
    ),
  };
}

/** Plain transcripts repeat the speaker's name at the beginning of the text. */
const withoutSpeaker = (content: string, speaker: string): string =>
  content.startsWith(`${speaker}:`) ? content.slice(speaker.length + 1).trimStart() : content;
