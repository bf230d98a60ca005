import { textOf } from "../../kit/read";
import type { RpChatApp } from "../app/app-types";
import { catchUp } from "../app/changed-elsewhere";
import { listView } from "../app/kept-lists";
import type { Mount } from "../app/tool";
import { knowledgeModule, mountKnowledgeTheories } from "../features/knowledge/knowledge";
import { normalizeKnowledge } from "../features/knowledge/records";
import { changeStory, filledFromStory, saveInStory, typedWords } from "./host";
import { deleteKnowledge, knowersIn, knowledgeIn, saveKnowledge } from "./knowledge-records";
import { peopleOf } from "./people";
import { entrySinceOpened } from "./since-opened";

export const knowledgeHost: Mount = (app, place) => {
  knowledgeModule();
  const module = mountKnowledgeTheories(place, {
    ...dataOf(app),
    showShell: false,
    list: listView(app, "knowledge"),
    words: typedWords(app, "knowledge"),
    async onSaveEntry(entry, { opened }) {
      await catchUp(app);
      const now = normalizeKnowledge(knowledgeIn(app.model.data)).find(({ id }) => id === entry.id);
      const changed = entrySinceOpened(opened, entry, now);
      const said = await saveInStory(app, ["Knowledge & Theories", now, changed], (data) =>
        saveKnowledge(data, changed),
      );
      return { ...said, entry: knowledgeIn(app.model.data).find(({ id }) => id === entry.id) };
    },
    onDeleteEntry: async (entry) => ({
      message: "Entry deleted.",
      ...(await changeStory(app, ["Delete knowledge", entry], (data) => deleteKnowledge(data, entry))),
    }),
    onAutofill: () => filledFromStory(app, "knowledge"),
    onOpenLink: (link) => app.navigate(textOf((link as { route?: unknown }).route) || "bible"),
    onBack: () => app.navigate("group/vesk"),
  });
  return { update: () => module.updateData(dataOf(app)), destroy: module.destroy };
};

const dataOf = ({ model }: RpChatApp) => {
  const people = peopleOf(model.data);
  return {
    entries: knowledgeIn(model.data),
    people: knowersIn(model.data),
    linkables: [
      ...people.map((person) => ({ ...person, label: person.name, kind: "Character", route: "cast" })),
      ...model.data.timeline.map(({ id, title }) => ({ id, label: title, kind: "Event", route: "timeline" })),
    ],
  };
};
