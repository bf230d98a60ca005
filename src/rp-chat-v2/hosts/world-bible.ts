import { empty } from "../../conversation/ui-components";
import { draw, html } from "../../kit/html";
import type { RpChatApp } from "../app/app-types";
import { catchUp } from "../app/changed-elsewhere";
import { listView } from "../app/kept-lists";
import type { Mount } from "../app/tool";
import { CATEGORY_SPECS } from "../features/world-bible/categories";
import { cleanEntry } from "../features/world-bible/entries";
import { mountWorldBibleCategory, worldBibleModule } from "../features/world-bible/world-bible";
import { changeStory, typedWords } from "./host";
import { openRecord } from "./open-record";
import { entrySinceOpened } from "./since-opened";
import { deleteEntry, entriesIn, saveEntry, sharedIn } from "./world-bible-records";

const WHOLE_BIBLE = html`<button type="button" class="btn" data-route="bible">World Bible</button>`;

/** One category of the story's World Bible. `place` is its number. */
export const worldBibleHost: Mount = (app, host, place) => {
  worldBibleModule();
  const category = /^\d+$/.test(place) ? CATEGORY_SPECS[Number(place)] : undefined;
  if (!category) {
    draw(host, empty("Category not found.", WHOLE_BIBLE));
    return { update() {}, destroy() {} };
  }
  const module = mountWorldBibleCategory(host, {
    category: category.id,
    ...dataOf(app),
    showShell: false,
    list: listView(app, `bible/${category.id}`),
    words: typedWords(app, "bible"),
    async onSaveEntry(entry, { opened }) {
      await catchUp(app);
      const stored = () =>
        entriesIn(app.model.data).find(({ id, category }) => id === entry.id && category === entry.category);
      const now = stored();
      const changed = entrySinceOpened(opened, entry, now && cleanEntry(now, entry.category));
      const said = await changeStory(app, ["World Bible entry", now, changed], (data) => saveEntry(data, changed));
      return { ...said, entry: stored() };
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
