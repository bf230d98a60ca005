import { catchUp } from "../app/changed-elsewhere";
import { listView } from "../app/kept-lists";
import type { Mount } from "../app/tool";
import { mountRelationships, relationshipsModule } from "../features/relationships/relationships";
import { bibleRoute } from "../model/categories";
import { changeStory, recordInAddress, typedWords } from "./host";
import { relationshipsIn, removePair, savePair } from "./relationship-records";

/** The story's relationships. On a small screen, each is shown at an address of its own (`relationships/…`). */
export const relationshipsHost: Mount = (app, host, shown) => {
  relationshipsModule();
  const { model, navigate } = app;
  const address = recordInAddress(app, "relationships");
  const module = mountRelationships(host, {
    ...relationshipsIn(model.data, reportError),
    rpId: model.activeId,
    showShell: false,
    list: listView(app, "relationships"),
    words: typedWords(app, "relationships"),
    onView: address.onView,
    async onSaveRelationship(pair, context) {
      await catchUp(app);
      const said = await changeStory(app, ["Relationship", context.opened, pair], (data) =>
        savePair(data, pair, context.opened, reportError),
      );
      return { ...said, relationship: relationshipsIn(model.data).relationships.find(({ id }) => id === pair.id) };
    },
    onRemoveRelationship: (pair) =>
      changeStory(app, ["Relationship removed", pair], (data) => removePair(data, pair, reportError)),
    onAutofill({ category, scope }) {
      if (category !== "relationships" || scope !== "current_rp") {
        throw new Error("Only this RP’s relationships can be processed here.");
      }
      return model.rebuild("relationships");
    },
    onOpenWorldBible: () => navigate(bibleRoute("relationship_history")),
    onOpenTimeline: () => navigate("timeline"),
    onNavigateSection: (title) => navigate(SECTIONS.get(title) ?? "group/story"),
  });
  const show = (view: string) => module.updateData({ ...relationshipsIn(model.data), ...address.shownAt(view) });
  show(shown);
  return { update: show, destroy: module.destroy };
};

const SECTIONS = new Map([
  ["Cast & Characters", "cast"],
  ["World Bible", "bible"],
  ["Memories", "memories"],
  ["Timeline & Events", "timeline"],
]);
