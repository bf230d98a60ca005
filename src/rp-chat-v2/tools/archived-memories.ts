/*
 * Lists the story's archived memories as cards and carries out what each card's menu offers.
 * Private memories lose their text before the search and the drawing, so neither step is given it.
 * A button holds its action and the memory's id in one string, such as `edit-memory:m1`; the
 * action gets the id back through wholeId and looks the record up afresh. Unarchiving, unlocking
 * and deleting run inside changeAndSave, and a deletion is confirmed first.
 */
import "../editors/records.css";
import { btn, empty, icon, pill, submitButton } from "../../chat-ui/ui-components";
import { isolateBidi } from "../../kit/bidi";
import { html, type Markup } from "../../kit/html";
import { isProtected } from "../../service/protected";
import { confirmFirst, openAppDialog } from "../app/app-dialog";
import type { RpChatApp } from "../app/app-types";
import { changeAndSave } from "../app/change-and-save";
import type { Actions, Tool } from "../app/tool";
import { wholeId } from "../app/whole-id";
import { editArchivedMemory } from "../editors/archived-memory-editor";
import { memoryToForm } from "../editors/archived-memory-form";
import { requireRecord } from "../editors/require-record";
import { dropRecord } from "../editors/story-records";
import type { MemoryRecord } from "../model/story-data";
import { suppress } from "../model/suppressed";
import { isSearchedFor, toolSearch } from "./screen-parts";

/** The archived memories, which the module for all others leaves out. The text of private ones is hidden here, too. */
function archivedScreen(app: RpChatApp): Markup {
  const { data } = app.model;
  // The order of these steps matters. Private text is taken out before the search, so searching
  // for a word of that text can't give the memory away by finding it. Such a memory can still be
  // found by its source.
  const shown = data.memories
    .filter(({ archived }) => archived)
    .map((memory) => (memory.isPrivate ? withoutText(memory) : memory))
    .filter((memory) => isSearchedFor(app, [memory.source, ...Object.values(memoryToForm(data, memory))]));
  return html`${toolSearch(app, "Search archived memories")}${shown.map(card)}${
    shown.length === 0 && empty("No archived memories here.")
  }`;
}

/**
 * The fields that a card needs. A full MemoryRecord fits this type too, so one list can mix full
 * and stripped memories.
 */
type Shown = Pick<MemoryRecord, "id" | "source" | "title" | "text" | "lockedFields" | "sourceVariantId">;

/**
 * Leaves out sourceVariantId as well, so the card of a private memory has no link to the reply it
 * came from. The id stays for the menu, and lockedFields for the “Protected” pill.
 */
const withoutText = ({ id, source, lockedFields }: MemoryRecord): Shown => ({
  id,
  source,
  lockedFields,
  title: "Private memory",
  text: "",
});

const card = (memory: Shown): Markup =>
  html`<article class="tile record-card" data-key="${memory.id}">
    <div class="card-top">
      <span class="eyebrow">${memory.source || "Manual"}</span>
      ${btn(`memory-menu:${memory.id}`, icon("dots"), "icon-button", { "aria-label": `Actions for ${memory.title}` })}
    </div>
    <h3>${memory.title}</h3>
    <p>${memory.text}</p>
    ${memory.sourceVariantId && btn(`source:${memory.sourceVariantId}`, "View source", "text-link")}
    ${pill("Archived")} ${isProtected(memory) && pill("Protected")}
  </article>`;

const memoryOf = ({ model }: RpChatApp, id: string): MemoryRecord => requireRecord(model.data.memories, id);

/**
 * A deletion calls this twice: before the question, so that a protected memory throws instead of
 * asking, and again when the removal runs, because fields may have been locked in between.
 */
function requireUnprotected(app: RpChatApp, id: string): MemoryRecord {
  const memory = memoryOf(app, id);
  if (isProtected(memory)) throw new Error("Unlock protected fields before deleting this entry.");
  return memory;
}

const ACTIONS: Actions = {
  "memory-menu"(app, args) {
    const { id, lockedFields } = memoryOf(app, wholeId(args));
    openAppDialog(
      app,
      "Entry actions",
      html`<div class="action-list">
        ${btn(`edit-memory:${id}`, "Edit entry")}
        ${btn(`unarchive-memory:${id}`, "Unarchive")}
        ${lockedFields.length > 0 && btn(`unlock-memory:${id}`, "Unlock protected fields")}
        ${btn(`delete-memory:${id}`, "Delete entry", "danger")}
      </div>`,
    );
  },
  "edit-memory": (app, args) => editArchivedMemory(app, memoryOf(app, wholeId(args))),
  "unarchive-memory": (app, args) =>
    changeAndSave(app, () => {
      memoryOf(app, wholeId(args)).archived = false;
    }),
  "unlock-memory": (app, args) =>
    changeAndSave(app, () => {
      // Unlocks all fields at once. The menu offers this only while at least one is locked.
      memoryOf(app, wholeId(args)).lockedFields = [];
    }),
  "delete-memory"(app, args) {
    const id = wholeId(args);
    const remove = () => {
      const { data } = app.model;
      // The record is held here because suppress and the log need it whole, and the log is written
      // after it has left the list.
      const memory = requireUnprotected(app, id);
      suppress(data, "memories", memory);
      dropRecord(data.memories, id);
      app.model.log("Delete entry", memory);
    };
    const text = `Delete “${isolateBidi(requireUnprotected(app, id).title)}” from this RP?`;
    confirmFirst(app, "Delete entry?", text, () => changeAndSave(app, remove), submitButton("Delete entry", "danger"));
  },
};

export const archivedMemories: Tool = {
  route: "memories/",
  title: "Archived memories",
  screen: archivedScreen,
  actions: ACTIONS,
};
