/*
 * Mounts the World Bible module for one category and ties its callbacks to the story and to
 * navigation. A save refreshes the story, merges the edit with the entry as it is by then, and
 * writes the result through `changeStory`. Each update reads the entries and shared records from
 * the model again.
 */
import { empty } from "../../chat-ui/ui-components";
import { draw, html } from "../../kit/html";
import type { RpChatApp } from "../app/app-types";
import { refreshBeforeSave } from "../app/form-conflicts";
import { listView } from "../app/list-views";
import type { Mount } from "../app/tool";
import { CATEGORY_SPECS } from "../modules/world-bible/categories";
import { cleanEntry } from "../modules/world-bible/entries";
import { mountWorldBibleCategory, worldBibleModule } from "../modules/world-bible/world-bible";
import { mergeEntryEdit } from "./merge-edits";
import { openRecord } from "./open-record";
import { changeStory, editorDrafts } from "./story-connection";
import { deleteEntry, entriesIn, saveEntry, sharedIn } from "./world-bible-records";

const WHOLE_BIBLE = html`<button type="button" class="btn" data-route="bible">World Bible</button>`;

/** One category of the story's World Bible. `categoryIndex` is its number. */
export const worldBibleHost: Mount = (app, element, categoryIndex) => {
  worldBibleModule();
  // Only plain digits count, so "6" picks the seventh category while "1e1" isn't read as 10. A
  // number past the end also finds nothing and leads to the message below.
  const category = /^\d+$/.test(categoryIndex) ? CATEGORY_SPECS[Number(categoryIndex)] : undefined;
  if (!category) {
    draw(element, empty("Category not found.", WHOLE_BIBLE));
    return { update() {}, destroy() {} };
  }
  const module = mountWorldBibleCategory(element, {
    category: category.id,
    ...dataOf(app),
    showShell: false,
    list: listView(app, `bible/${category.id}`),
    drafts: editorDrafts(app, "bible"),
    async onSaveEntry(entry, { opened }) {
      // Has to come before `stored()` is read, or the merge would miss what another device has
      // saved.
      await refreshBeforeSave(app);
      // A function, because the row is read twice: before the merge, and after the change to
      // return the entry as it was saved.
      const stored = () =>
        entriesIn(app.model.data).find(({ id, category }) => id === entry.id && category === entry.category);
      const now = stored();
      // `now` is cleaned into the module's form before it is merged with the edit. It stays
      // undefined if the entry is new or has gone.
      const changed = mergeEntryEdit(opened, entry, now && cleanEntry(now, entry.category));
      const result = await changeStory(app, ["World Bible entry", now, changed], (data) => saveEntry(data, changed));
      return { ...result, entry: stored() };
    },
    onDeleteEntry: (entry) => changeStory(app, ["Delete World Bible entry", entry], (data) => deleteEntry(data, entry)),
    onAutofill: ({ category }) => app.model.rebuild("bible", category),
    onOpenShared: (record) => openRecord(app, record),
    onBack: () => app.navigate("bible"),
    onOpenCategory: (id) => app.navigate(`bible/${CATEGORY_SPECS.findIndex((each) => each.id === id)}`),
  });
  return { update: () => module.updateData(dataOf(app)), destroy: module.destroy };
};

const dataOf = ({ model }: RpChatApp) => ({
  entries: entriesIn(model.data),
  shared: sharedIn(model.data, (character) => model.present(character)),
});
