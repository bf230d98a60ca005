/*
 * Shows the history that was imported for the open story, or a short notice if it has none. The
 * notice ignores updates, so history that arrives later needs a new mount. Otherwise each update
 * reads the story's id and title afresh and passes the result to the module.
 */
import { empty } from "../../chat-ui/ui-components";
import { draw } from "../../kit/html";
import { listView } from "../app/list-views";
import type { Mount } from "../app/tool";
import { bibleRoute } from "../model/categories";
import { hasRpImportedHistory, importedHistory } from "../model/imported-chats";
import { importedHistoryModule, mountImportedRpHistory } from "../modules/imported-history/imported-history";

export const importedHistoryHost: Mount = (app, place) => {
  importedHistoryModule();
  if (!hasRpImportedHistory(app)) {
    draw(place, empty("No imported history for this RP."));
    return { update() {}, destroy() {} };
  }
  const { model } = app;
  const dataOf = () => importedHistory({ id: model.activeId, title: model.data.title });
  const module = mountImportedRpHistory(place, {
    ...dataOf(),
    showShell: false,
    list: listView(app, "imports"),
    onBack: () => app.navigate("group/vesk"),
    onOpenEntry: ({ kind }) => app.navigate(ROUTES.get(kind) ?? "bible"),
  });
  return { update: () => void module.updateData(dataOf()), destroy: module.destroy };
};

/**
 * Where an entry of each kind is opened; other kinds go to the World Bible. Being read only on a
 * click, it can stand below its use.
 */
const ROUTES = new Map([
  ["characters", "cast"],
  ["locations", bibleRoute("locations")],
  ["events", "timeline"],
  ["memories", "memories"],
  ["knowledge", "knowledge"],
]);
