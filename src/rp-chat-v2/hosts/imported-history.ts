import { empty } from "../../conversation/ui-components";
import { draw } from "../../kit/html";
import { listView } from "../app/kept-lists";
import type { Mount } from "../app/tool";
import { importedHistoryModule, mountImportedRpHistory } from "../features/imported-history/imported-history";
import { bibleRoute } from "../model/categories";
import { hasRpImportedHistory, importedHistory } from "../model/imported-chats";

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

const ROUTES = new Map([
  ["characters", "cast"],
  ["locations", bibleRoute("locations")],
  ["events", "timeline"],
  ["memories", "memories"],
  ["knowledge", "knowledge"],
]);
