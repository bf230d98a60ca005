/*
 * Connects the memories module to the story. `dataOf` turns the story into what the module takes,
 * once when it is mounted and again on each update, and the callbacks carry the member's changes
 * back. A save first refreshes the story, finds the memory in it again, merges the edit into it
 * and only then writes. The link to the archive has an element of its own beside the module's and
 * is redrawn with each update.
 */
import { link } from "../../chat-ui/ui-components";
import { html } from "../../kit/html";
import { pluralize } from "../../kit/pluralize";
import { redraw } from "../../kit/redraw";
import type { RpChatApp } from "../app/app-types";
import { refreshBeforeSave } from "../app/form-conflicts";
import { listView } from "../app/list-views";
import type { Mount } from "../app/tool";
import type { MemoryRecord } from "../model/story-data";
import { memoriesModule, mountMemories } from "../modules/memories/memories";
import { findAgainAfter, normalizeMemory } from "../modules/memories/records";
import { archivedIn, deleteMemory, linkablesIn, memoriesIn, rememberedPeople, saveMemory } from "./memories-records";
import { mergeEntryEdit } from "./merge-edits";
import { openRecord } from "./open-record";
import { changeStory, editorDrafts, saveInStory } from "./story-connection";

/** The story's memories, with a link to the archived ones, which the module doesn't list. */
export const memoriesHost: Mount = (app, host) => {
  memoriesModule();
  const archive = document.createElement("div");
  const showArchive = () => {
    const count = archivedIn(app.model.data);
    const about = `${pluralize(count, "memory", "memories")} hidden from the list`;
    redraw(archive, html`${count > 0 && link("memories/archived", "Archived memories", "folder", about)}`);
  };
  const element = document.createElement("div");
  host.replaceChildren(element, archive);
  showArchive();

  const module = mountMemories(element, {
    ...dataOf(app),
    showShell: false,
    list: listView(app, "memories"),
    isSimulated: false,
    previewMode: app.model.isLocal,
    drafts: editorDrafts(app, "memories"),
    async onSaveMemory(memory, { opened }) {
      // A memory whose first save got no answer may get its id only when the story is read.
      const findAgain = findAgainAfter(memoriesIn(app.model.data));
      // The order matters: `findAgain` is made from the memories before this refresh and applied
      // to those after it, so that it can tell which of them is the one being edited.
      await refreshBeforeSave(app);
      const now = findAgain(opened ?? memory, memoriesIn(app.model.data));
      // Throws if the same field was changed elsewhere to something else, before the story is
      // touched. If the memory was deleted elsewhere, `now` is undefined and the member's whole
      // record is saved as a new one.
      const changed = mergeEntryEdit(opened, memory, now && normalizeMemory(now));
      let row: MemoryRecord | undefined;
      const result = await saveInStory(app, ["Memory", now, changed], (data) => {
        row = saveMemory(data, changed);
      });
      // The id is read from the row after the save, when it may be another than `changed` has. If
      // no row was written, `memory` is undefined.
      return { ...result, memory: memoriesIn(app.model.data).find(({ id }) => id === row?.id) };
    },
    onDeleteMemory: (memory) => changeStory(app, ["Delete memory", memory], (data) => deleteMemory(data, memory)),
    onAutofill: () => app.model.rebuild("memories"),
    onOpenLink: (record) => openRecord(app, record),
    onBack: () => app.navigate("group/vesk"),
  });
  return {
    update() {
      module.updateData(dataOf(app));
      showArchive();
    },
    destroy: module.destroy,
  };
};

/**
 * The archived memories are in neither the list nor `storedMemoryCount`; `archivedIn` counts them
 * for the link.
 */
const dataOf = ({ model: { data } }: RpChatApp) => {
  const memories = memoriesIn(data);
  return {
    memories,
    people: rememberedPeople(data),
    linkables: linkablesIn(data),
    engine: { storedMemoryCount: memories.length },
  };
};
