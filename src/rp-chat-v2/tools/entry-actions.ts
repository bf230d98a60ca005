/*
 * Carries out the actions of entries, whatever their kind. Buttons send the kind and the id as
 * separate arguments, such as `edit-entry:memories:m1`, and `entry` finds the record in the list
 * of that kind. The menu only leads on to further actions, which look the record up again instead
 * of keeping it.
 */
import { btn } from "../../conversation/ui-components";
import { apart } from "../../kit/direction";
import { html } from "../../kit/html";
import { confirmFirst, openAppDialog } from "../app/app-dialog";
import type { RpChatApp } from "../app/app-types";
import { changeAndSave } from "../app/change-and-save";
import type { Actions } from "../app/tool";
import { entryEditor } from "../editors/entry-editor";
import { found } from "../editors/found-record";
import { dropRecord, listOfKind } from "../editors/story-records";
import { isDeletable } from "../hosts/locks";
import type { BibleEntry } from "../model/story-data";
import { suppress } from "../model/suppressed";

const entry = ({ model }: RpChatApp, kind: string, id: string): BibleEntry => found(listOfKind(model.data, kind), id);

/**
 * Guards a deletion at both ends: a locked entry throws before the question is asked, and one that
 * was locked while the question was open throws before anything is removed.
 */
function deletable(app: RpChatApp, kind: string, id: string): BibleEntry {
  const row = entry(app, kind, id);
  if (!isDeletable(row)) throw new Error("Unlock protected fields before deleting this entry.");
  return row;
}

/** What can be done with the entries of memories, knowledge and World Bible alike. */
export const ENTRY_ACTIONS: Actions = {
  // The filter lives in the app's state and not in the story, so it is drawn but not saved.
  filter({ state, render }, [filter]) {
    state.filter = filter;
    render();
  },

  "add-entry": (app, [kind]) => entryEditor(app, kind),
  "edit-entry": (app, [kind, id]) => entryEditor(app, kind, entry(app, kind, id)),
  "entry-menu"(app, [kind, id]) {
    // An entry may have no lockedFields at all, which counts as none locked. Archiving is offered
    // for memories only.
    const { archived, lockedFields = [] } = entry(app, kind, id);
    openAppDialog(
      app,
      "Entry actions",
      html`<div class="action-list">${btn(`edit-entry:${kind}:${id}`, "Edit entry")}${
        kind === "memories" && btn(`archive-entry:${kind}:${id}`, archived ? "Unarchive" : "Archive")
      }${lockedFields.length > 0 && btn(`unlock-entry:${kind}:${id}`, "Unlock protected fields")}${btn(`delete-entry:${kind}:${id}`, "Delete entry", "danger")}</div>`,
    );
  },
  "archive-entry": (app, [kind, id]) =>
    changeAndSave(app, () => {
      const row = entry(app, kind, id);
      // Flips the value found when the change runs, not the one that the menu's label was made
      // from.
      row.archived = !row.archived;
    }),
  "unlock-entry": (app, [kind, id]) =>
    changeAndSave(app, () => {
      entry(app, kind, id).lockedFields = [];
    }),
  "delete-entry"(app, [kind, id]) {
    const { title } = deletable(app, kind, id);
    const remove = () => {
      const { data } = app.model;
      const row = deletable(app, kind, id);
      // The order matters to the log as well: `row` keeps the record after dropRecord has taken it
      // out of the list.
      suppress(data, kind, row);
      dropRecord(listOfKind(data, kind), id);
      app.model.log("Delete entry", row);
    };
    const text = `Delete “${apart(title)}” from this RP?`;
    confirmFirst(app, "Delete entry?", text, () => changeAndSave(app, remove), "Delete entry");
  },
};
