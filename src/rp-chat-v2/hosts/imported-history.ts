import { empty } from "../../conversation/ui-components";
import { draw } from "../../kit/html";
import { recordsOf, textOf, wordOf } from "../../kit/read";
import type { RpChatApp } from "../app/app-types";
import type { Mount } from "../app/tool";
import { importedHistoryModule, mountImportedRpHistory } from "../features/imported-history/imported-history";
import { bibleRoute } from "../model/categories";
import { hasRpImportedHistory, importedChats } from "../model/imported-chats";

export const importedHistoryHost: Mount = (app, place) => {
  importedHistoryModule();
  if (!hasRpImportedHistory(app)) {
    draw(place, empty("No imported history for this RP."));
    return { update() {}, destroy() {} };
  }
  const module = mountImportedRpHistory(place, {
    ...dataOf(app),
    showShell: false,
    onBack: () => app.navigate("group/vesk"),
    onOpenEntry: ({ kind }) => app.navigate(ROUTES.get(kind) ?? "bible"),
  });
  return { update: () => void module.updateData(dataOf(app)), destroy: module.destroy };
};

const ROUTES = new Map([
  ["characters", "cast"],
  ["locations", bibleRoute("locations")],
  ["events", "timeline"],
  ["memories", "memories"],
  ["knowledge", "knowledge"],
]);

function dataOf({ model }: RpChatApp) {
  const rpId = model.activeId;
  const chats = importedChats(rpId);
  return {
    currentRp: { id: rpId, title: model.data.title },
    imports: chats.map((chat) => ({
      id: wordOf(chat.id),
      rpId,
      sourceType: textOf(chat.sourceType) || "Local transcript",
      sourceFilename: textOf(chat.sourceFilename),
      importedAt: chat.updated,
      status: "completed",
      messageCount: recordsOf(chat.messages).length,
    })),
    messages: chats.flatMap((chat) =>
      recordsOf(chat.messages).map(({ role, speaker, content, storyTime }, index) => ({
        id: `${wordOf(chat.id)}:source:${index}`,
        importId: wordOf(chat.id),
        rpId,
        index,
        role,
        speaker: textOf(speaker) || role,
        content,
        storyTime: textOf(storyTime),
      })),
    ),
  };
}
