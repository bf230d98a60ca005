import { accountStore } from "../../backend/account-store";
import { type Fields, recordsOf, wordOf } from "../../kit/read";
import { readJson } from "../../kit/storage";
import { SAVED_CHATS_KEY, storedRows } from "../../library/device-rps/device-rps";
import type { ConnectedRpModel } from "./types";

/** Transcripts that the member imported on this device for this story. */
export const importedChats = (rpId: string): Fields[] =>
  readJson(accountStore, SAVED_CHATS_KEY, (chats) =>
    recordsOf(storedRows(chats)).filter(
      (chat) => chat.imported === true && wordOf(chat.rpId) === rpId && recordsOf(chat.messages).length > 0,
    ),
  );

/** Without one, no screen offers the imported history. */
export const hasRpImportedHistory = ({ model }: { model: Pick<ConnectedRpModel, "activeId"> }): boolean =>
  importedChats(model.activeId).length > 0;
