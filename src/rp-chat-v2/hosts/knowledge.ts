/*
 * Connects the knowledge module with the open story. Entries, people and link targets are read
 * from the model at mounting and at each update; saves and deletions go back as changes to the
 * story, with a note for its log.
 */
import { textOf } from "../../kit/read";
import type { RpChatApp } from "../app/app-types";
import { refreshBeforeSave } from "../app/form-conflicts";
import { listView } from "../app/list-views";
import type { Mount } from "../app/tool";
import { knowledgeModule, mountKnowledgeTheories } from "../modules/knowledge/knowledge";
import { normalizeKnowledge } from "../modules/knowledge/records";
import { deleteKnowledge, knowersIn, knowledgeIn, saveKnowledge } from "./knowledge-records";
import { mergeEntryEdit } from "./merge-edits";
import { peopleOf } from "./people";
import { autofill, changeStory, editorDrafts, saveInStory } from "./story-connection";

export const knowledgeHost: Mount = (app, place) => {
  knowledgeModule();
  const module = mountKnowledgeTheories(place, {
    ...dataOf(app),
    showShell: false,
    list: listView(app, "knowledge"),
    drafts: editorDrafts(app, "knowledge"),
    async onSaveEntry(entry, { opened }) {
      await refreshBeforeSave(app);
      // Read after the refresh, so that the merge sees the entry as it is stored now, beside the
      // opened and the edited one. It is undefined for a new entry.
      const now = normalizeKnowledge(knowledgeIn(app.model.data)).find(({ id }) => id === entry.id);
      const changed = mergeEntryEdit(opened, entry, now);
      const result = await saveInStory(app, ["Knowledge & Theories", now, changed], (data) =>
        saveKnowledge(data, changed),
      );
      // Read again, since the save has raised the revision and the next save must name the new
      // one.
      return { ...result, entry: knowledgeIn(app.model.data).find(({ id }) => id === entry.id) };
    },
    onDeleteEntry: async (entry) => ({
      message: "Entry deleted.",
      ...(await changeStory(app, ["Delete knowledge", entry], (data) => deleteKnowledge(data, entry))),
    }),
    onAutofill: () => autofill(app, "knowledge"),
    onOpenLink: (link) => app.navigate(textOf((link as { route?: unknown }).route) || "bible"),
    onBack: () => app.navigate("group/vesk"),
  });
  return { update: () => module.updateData(dataOf(app)), destroy: module.destroy };
};

/**
 * People who have left can still be shown as knowing something, but only those still in the story
 * can be linked. The route given here is what onOpenLink follows.
 */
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
