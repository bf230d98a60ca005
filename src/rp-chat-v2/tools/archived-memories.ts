import { html, type Markup } from "../../kit/html";
import type { RpChatApp } from "../app/app-types";
import type { Tool } from "../app/tool";
import type { MemoryRecord } from "../model/story-data";
import { entryCards } from "./entry-cards";
import { toolSearch } from "./pieces";

/** A module that shows the story's memories leaves these out. What is private stays covered here as well. */
function archivedScreen(app: RpChatApp): Markup {
  const archived = app.model.data.memories.filter((memory) => memory.archived);
  const covered = ({ id, source, lockedFields }: MemoryRecord) => ({
    ...{ id, source, lockedFields, archived: true },
    ...{ title: "Private memory", text: "" },
  });
  return html`${toolSearch(app, "Search archived memories")}${entryCards(
    app,
    archived.map((memory) => (memory.isPrivate ? covered(memory) : memory)),
    "memories",
  )}`;
}

export const archivedMemories: Tool = {
  route: "memories/",
  title: "Archived memories",
  screen: archivedScreen,
};
