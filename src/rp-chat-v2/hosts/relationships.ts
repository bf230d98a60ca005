import type { Mount } from "../app/tool";
import { hasOnePane } from "../features/frame/panes";
import { mountRelationships } from "../features/relationships/relationships";
import { bibleRoute } from "../model/categories";
import { changeStory, decodedView, typedWords } from "./host";
import { relationshipsIn, removePair, savePair } from "./relationship-records";

/** The story's relationships; below their address, one pair, where a screen has room for one alone. */
export const relationshipsHost: Mount = (app, host, shown) => {
  const { model, navigate, state } = app;
  const module = mountRelationships(host, {
    ...relationshipsIn(model.data, reportError),
    rpId: model.activeId,
    showShell: false,
    words: typedWords(app, "relationships"),
    onView(pair) {
      if (pair === null) {
        if (state.route !== "relationships") navigate("relationships");
      } else if (hasOnePane() || state.route !== "relationships") navigate(`relationships/${encodeURIComponent(pair)}`);
    },
    async onSaveRelationship(pair, context) {
      // The two may have been joined on another device meanwhile. Without an answer, the pair is kept here all the same.
      if (context.mode === "create") await model.refresh().catch(() => {});
      const said = await changeStory(app, (data) => savePair(data, pair, context, reportError));
      return { ...said, relationship: relationshipsIn(model.data).relationships.find(({ id }) => id === pair.id) };
    },
    onRemoveRelationship: (pair) => changeStory(app, (data) => removePair(data, pair, reportError)),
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
  let named: string | null = null;
  const show = (view: string) => {
    // While the story goes on at the same address, an open editor stays.
    const turned = view !== named && { shown: decodedView(view) };
    named = view;
    module.updateData({ ...relationshipsIn(model.data), ...turned });
  };
  show(shown);
  return { update: show, destroy: module.destroy };
};

const SECTIONS = new Map([
  ["Cast & Characters", "cast"],
  ["World Bible", "bible"],
  ["Memories", "memories"],
  ["Timeline & Events", "timeline"],
]);
