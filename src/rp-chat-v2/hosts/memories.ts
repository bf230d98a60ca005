import { link } from "../../conversation/ui-components";
import { counted } from "../../kit/counted";
import { html } from "../../kit/html";
import { redraw } from "../../kit/redraw";
import type { RpChatApp } from "../app/app-types";
import { catchUp } from "../app/changed-elsewhere";
import { listView } from "../app/kept-lists";
import type { Mount } from "../app/tool";
import { memoriesModule, mountMemories } from "../features/memories/memories";
import { normalizedMemory } from "../features/memories/records";
import type { MemoryRecord } from "../model/story-data";
import { changeStory, saveInStory, typedWords } from "./host";
import { archivedIn, deleteMemory, linkablesIn, memoriesIn, rememberedPeople, saveMemory } from "./memories-records";
import { openRecord } from "./open-record";
import { entrySinceOpened } from "./since-opened";

/** The story's memories, with a link to the archived ones, which the module doesn't list. */
export const memoriesHost: Mount = (app, host) => {
  memoriesModule();
  const archive = document.createElement("div");
  const showArchive = () => {
    const count = archivedIn(app.model.data);
    const about = `${counted(count, "memory", "memories")} hidden from the list`;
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
    words: typedWords(app, "memories"),
    async onSaveMemory(memory, { opened }) {
      await catchUp(app);
      const now = memoriesIn(app.model.data).find(({ id }) => id === memory.id);
      const changed = entrySinceOpened(opened, memory, now && normalizedMemory(now));
      let row: MemoryRecord | undefined;
      const said = await saveInStory(app, ["Memory", now, changed], (data) => {
        row = saveMemory(data, changed);
      });
      return { ...said, memory: memoriesIn(app.model.data).find(({ id }) => id === row?.id) };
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

const dataOf = ({ model: { data } }: RpChatApp) => {
  const memories = memoriesIn(data);
  return {
    memories,
    people: rememberedPeople(data),
    linkables: linkablesIn(data),
    engine: { storedMemoryCount: memories.length },
  };
};
