/*
 * Handles the story's entries, cast and relationships: opening their editors, archiving and
 * removing. Arguments come from the action text, as in `edit-entry:memories:7`, which gives the
 * kind and the id. Removals ask first and then run through `changeAndSave`. Entries and cast
 * members are looked up with `found`, which throws for a missing one, so an editor never opens on
 * a record that has gone.
 */
import { btn } from "../../conversation/ui-components";
import { html } from "../../kit/html";
import { confirmFirst, openAppDialog } from "../app/app-dialog";
import type { Actions, RpChatApp } from "../app/app-types";
import { castEditor } from "../editors/cast";
import { entryEditor } from "../editors/entry-editor";
import { relationEditor } from "../editors/relationships";
import { dropRecord, recordsOf } from "../editors/story-records";
import type { BibleEntry } from "../model/story-data";
import { changeAndSave } from "./change-and-save";
import { wholeId } from "./whole-id";

/** A record may have gone since its screen was drawn; then there is nothing to do with it. */
function found<Row extends { id: string }>(rows: readonly Row[], id: string): Row {
  const row = rows.find((each) => each.id === id);
  if (!row) throw new Error("This entry is no longer part of the story.");
  return row;
}

const entry = ({ model }: RpChatApp, kind: string, id: string): BibleEntry => found(recordsOf(model.data, kind), id);

export const RECORD_ACTIONS: Actions = {
  // Changes only the screen's state, so it draws anew and saves nothing.
  filter({ state, render }, [filter]) {
    state.filter = filter;
    render();
  },

  "add-entry": (app, [kind]) => entryEditor(app, kind),
  "edit-entry": (app, [kind, id]) => entryEditor(app, kind, entry(app, kind, id)),
  "entry-menu"(app, [kind, id]) {
    // Needed before the dialog opens, so that its button can say Archive or Unarchive. Only
    // memories get that button.
    const { archived } = entry(app, kind, id);
    openAppDialog(
      app,
      "Entry actions",
      html`<div class="action-list">${btn(`edit-entry:${kind}:${id}`, "Edit entry")}${
        kind === "memories" && btn(`archive-entry:${kind}:${id}`, archived ? "Unarchive" : "Archive")
      }${btn(`delete-entry:${kind}:${id}`, "Delete entry", "danger")}</div>`,
    );
  },
  "archive-entry": (app, [kind, id]) =>
    changeAndSave(app, () => {
      const row = entry(app, kind, id);
      row.archived = !row.archived;
    }),
  "delete-entry"(app, [kind, id]) {
    // Only the title is taken for the question; the row itself is looked up again on confirming,
    // as the story may have changed by then.
    const { title } = entry(app, kind, id);
    const remove = () => {
      const { data } = app.model;
      const row = entry(app, kind, id);
      if (row.source === "automatic") {
        // Notes where an automatic entry came from before it goes: kind "memories", variant "v1"
        // and key "oath" give "memories:v1:oath". The list may not exist yet, hence the empty
        // fallback.
        data.suppressed = [...(data.suppressed ?? []), [kind, row.sourceVariantId, row.key].join(":")];
      }
      // `row` still holds the entry after it has left the list, so the log can record it whole.
      dropRecord(recordsOf(data, kind), id);
      app.model.log("Delete entry", row);
    };
    const text = `Delete “${title}” from this local RP?`;
    confirmFirst(app, "Delete entry?", text, () => changeAndSave(app, remove), "Delete entry");
  },

  "add-cast": (app) => castEditor(app),
  "edit-cast": (app, args) => castEditor(app, found(app.model.data.cast, wholeId(args))),
  "remove-cast"(app, args) {
    const id = wholeId(args);
    const { name } = found(app.model.data.cast, id);
    const text = `Remove ${name} from the live cast and On Scene? Library records, historical canon and existing relationship records stay protected.`;
    const remove = () => {
      const { model } = app;
      const { data } = model;
      // Keeps the name by id once the cast row is gone, since relationship records with this
      // member aren't removed here.
      data.removedNames = { ...data.removedNames, [id]: name };
      dropRecord(data.cast, id);
      // Leaving the cast isn't enough to leave the scene; presence is a fact of its own and is set
      // to false by hand.
      model.putManualFact(`presence:${id}`, false);
      model.log("Cast removed", name);
    };
    confirmFirst(app, "Remove from this RP?", text, () => changeAndSave(app, remove), "Remove from RP");
  },

  "add-relationship": (app) => relationEditor(app),
  "edit-relationship": (app, args) => relationEditor(app, found(app.model.data.relationships, wholeId(args))),
  "remove-relationship"(app, args) {
    const id = wholeId(args);
    const text = "Remove only this RP’s live relationship record. World Bible history stays unchanged.";
    // Drops only the pair's record; both members stay in the cast.
    const remove = () => dropRecord(app.model.data.relationships, id);
    confirmFirst(app, "Remove this pair?", text, () => changeAndSave(app, remove), "Remove relationship");
  },
};
