/*
 * Lists the characters of the live cast, and lets members add, edit or remove them. A row opens
 * castEditor with the member's record, while “Add character” opens it without one, and that
 * difference decides the title, the fields and the buttons of the dialog. The dialog turns a
 * record into form values with formOf and back into a record with written. Removing asks first,
 * then changes the cast, the presence and the log in one saved change.
 */
import { apart } from "../../kit/direction";
import "./people.css";
import { avatar, btn, icon, note, pill, submitButton } from "../../conversation/ui-components";
import { isNameTaken, NAME_TAKEN } from "../../creators/shared/renamed";
import { html, type Markup } from "../../kit/html";
import { newId } from "../../kit/ids";
import { confirmFirst, dialogActions } from "../app/app-dialog";
import type { RpChatApp } from "../app/app-types";
import { changeAndSave } from "../app/change-and-save";
import { type FormRows, fields } from "../app/form-fields";
import type { Tool } from "../app/tool";
import { wholeId } from "../app/whole-id";
import { found } from "../editors/found-record";
import { takeFromCast } from "../editors/people";
import { openRecordDialog } from "../editors/record-dialog";
import { portraitOf } from "../model/portraits";
import type { CastCharacter } from "../model/story-data";
import { isSearchedFor, searchBox, tools, withIcon } from "./pieces";

/**
 * The search also covers the notes, which a row doesn't show, so a row can match without a visible
 * reason. The pill says “On scene” while the model counts the member as present, and otherwise
 * names the origin.
 */
function castScreen(app: RpChatApp): Markup {
  const { cast } = app.model.data;
  return html`${searchBox(app, "Search the live cast")}${tools(
    btn("add-cast", withIcon("plus", "Add character"), "primary"),
    btn("rebuild:cast", withIcon("refresh", "Canonical autofill")),
  )}<div class="people-list">${cast
    .filter((member) => isSearchedFor(app, [member.name, member.role, member.notes, member.origin]))
    .map(
      (member) =>
        html`<button type="button" class="tile person-row" data-action="edit-cast:${member.id}">${avatar(member.name, portraitOf(app.model.data, member.id))}<span class="person-words"><strong>${member.name}</strong><small>${member.role}</small></span>${pill(app.model.present(member) ? "On scene" : member.origin)}${icon("arrow")}</button>`,
    )}</div>${note(
    "Live cast is separate from World Bible character history. Identity stays stable when pictures or display names change.",
  )}`;
}

/**
 * These names are the keys that formOf fills and written reads, so a renamed field has to change
 * in all three places.
 */
const CHARACTER: FormRows = [
  { name: "name", label: "Name", extra: { required: true } },
  { name: "role", label: "Role" },
  { name: "notes", label: "Notes", as: "area" },
];
/**
 * Only offered when a character is added. Later edits leave the origin as it was stored.
 */
const ORIGIN: FormRows = [
  {
    name: "origin",
    label: "Character source",
    as: ["RP only", { value: "Library", label: "Library (synthetic fixture)" }],
  },
];

/** Edits a member of the cast, or adds one. */
function castEditor(app: RpChatApp, member?: CastCharacter): void {
  // A new character starts as nothing but an id, so formOf falls back to empty texts. Unsaved text
  // is kept under the member's id, or under “new” while there is no member yet.
  openRecordDialog<CastCharacter>(app, {
    title: member ? "Edit RP character" : "Add RP character",
    unsaved: `cast ${member?.id ?? "new"}`,
    record: member ?? { id: newId() },
    rows: ({ cast }) => cast,
    formOf: (_data, { name = "", role = "", notes = "" }) => ({ name, role, notes }),
    body: (form) =>
      html`${fields(CHARACTER, form)}${!member && fields(ORIGIN)}${dialogActions(
        member && [
          btn(`remove-cast:${member.id}`, "Remove from this RP", "danger"),
          btn("master-studio", "Full Character Studio", "plain"),
        ],
        submitButton("Save RP character"),
      )}`,
    written({ cast }, known, { name = "", role = "", notes = "", origin }) {
      // Throwing here means that no record is returned, so a name that is already taken isn't
      // stored. The own id goes along so that it can be told apart from the others.
      if (isNameTaken(cast, known.id, name)) throw new Error(NAME_TAKEN);
      // The order of the parts decides which value wins. The first three are defaults for a new
      // character, `known` puts the stored values of an existing one over them, and the form's
      // texts come last. Editing a member stored with the origin “Library” first yields “RP only”,
      // as the form has no such field, and then `known` restores “Library”.
      return {
        origin: origin === "Library" ? "Library" : "RP only",
        presence: "unknown",
        present: false,
        ...known,
        name,
        role,
        notes,
      };
    },
  });
}

export const cast: Tool = {
  route: "cast",
  title: "Live Cast & Characters",
  parent: "group/characters",
  icon: "cast_characters",
  screen: castScreen,
  actions: {
    "add-cast": (app) => castEditor(app),
    "edit-cast": (app, args) => castEditor(app, found(app.model.data.cast, wholeId(args))),
    "remove-cast"(app, args) {
      const id = wholeId(args);
      // The name is read before the question, because the log still needs it once the member has
      // left the cast.
      const { name } = found(app.model.data.cast, id);
      const text = `Remove ${apart(name)} from the live cast and On Scene? Library records, historical canon and existing relationship records stay protected.`;
      const remove = () => {
        const { model } = app;
        takeFromCast(model.data, id);
        // Besides leaving the cast, the id is noted by hand as not present, so the presence is
        // settled together with the removal.
        model.putManualFact(`presence:${id}`, false);
        model.log("Cast removed", name);
      };
      confirmFirst(app, "Remove from this RP?", text, () => changeAndSave(app, remove), "Remove from RP");
    },
  },
};
