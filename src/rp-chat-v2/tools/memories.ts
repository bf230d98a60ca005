/*
 * Draws two views of the story's memories. The main one narrows the list by app.state.filter,
 * which its own choice row sets, and offers buttons for adding and rebuilding. The archived one
 * ignores that filter and blanks private memories before handing them to entryCards, the card list
 * that both views share.
 */
import { btn, link } from "../../conversation/ui-components";
import { html, type Markup } from "../../kit/html";
import type { RpChatApp } from "../app/app-types";
import type { Tool } from "../app/tool";
import type { MemoryRecord } from "../model/story-data";
import { entryCards } from "./entry-cards";
import { choice, hero, searchBox, tools, withIcon } from "./pieces";

function memoriesScreen(app: RpChatApp): Markup {
  const { filter } = app.state;
  // Archived memories appear under "Archived" alone, whatever their source. "Automatic" and
  // "Manual" also compare the source in lower case, so "Manual" keeps unarchived entries whose
  // source is "manual". A filter outside these names, such as "All", keeps everything unarchived.
  const shown = app.model.data.memories.filter(
    ({ archived, source }) =>
      archived === (filter === "Archived") &&
      (!["Automatic", "Manual"].includes(filter) || source === filter.toLowerCase()),
  );
  return html`${hero("THE MOMENTS THAT STAY", "Nothing meaningful gets lost.", "Events and facts, grounded in your story.")}${searchBox(
    app,
    "Search memories",
  )}${choice("Which memories", "filter", ["All", "Automatic", "Manual", "Archived"], filter)}${tools(
    btn("add-entry:memories", withIcon("plus", "Add memory"), "primary"),
    btn("rebuild:memories", withIcon("refresh", "Rebuild from canonical RP")),
  )}${entryCards(app, shown, "memories")}${link(
    "imports",
    "Imported history",
    "folder",
    "Import metadata is separate from individual memories",
  )}`;
}

export const memories: Tool = {
  route: "memories",
  title: "Memories",
  parent: "group/vesk",
  icon: "memories",
  screen: memoriesScreen,
};

/** A module that shows the story's memories leaves these out. What is private stays covered here as well. */
function archivedScreen(app: RpChatApp): Markup {
  const archived = app.model.data.memories.filter((memory) => memory.archived);
  // Builds a new object that takes over just the id and source, so what goes to entryCards lacks
  // the real title and text.
  const covered = ({ id, source }: MemoryRecord) => ({ id, source, title: "Private memory", text: "", archived: true });
  return html`${searchBox(app, "Search archived memories")}${entryCards(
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
