/*
 * Connects the relationships module to the open story. It mounts with the pairs from
 * `relationshipsIn`, its saves and removals go through `changeStory` to the stored rows, and
 * updates pass the current pairs back in. The address decides which record is shown, both at the
 * start and on each update.
 */
import { refreshBeforeSave } from "../app/form-conflicts";
import { listView } from "../app/list-views";
import type { Mount } from "../app/tool";
import { bibleRoute } from "../model/categories";
import { mountRelationships, relationshipsModule } from "../modules/relationships/relationships";
import { relationshipsIn, removePair, savePair } from "./relationship-records";
import { changeStory, editorDrafts, recordInAddress } from "./story-connection";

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
    drafts: editorDrafts(app, "relationships"),
    onView: address.onView,
    async onSaveRelationship(pair, context) {
      // The refresh comes first so that `savePair` compares the opened pair with the latest stored
      // one. The result is then read from the model again, by the pair's id, because merging can
      // bring in fields that this editor didn't change.
      await refreshBeforeSave(app);
      const result = await changeStory(app, ["Relationship", context.opened, pair], (data) =>
        savePair(data, pair, context.opened, reportError),
      );
      return { ...result, relationship: relationshipsIn(model.data).relationships.find(({ id }) => id === pair.id) };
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
  // No reporter is passed here, so a relationship that can't be shown isn't reported again with
  // each update.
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
