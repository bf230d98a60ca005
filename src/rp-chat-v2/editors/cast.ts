/*
 * Lists the live cast and holds the editor that adds or changes one of its members. A row in the
 * list carries the member's id in its action, and the editor finds the member by that id again
 * when the form is submitted, because the cast may have changed while the dialog was open.
 * Submitting checks the name, writes the record into the cast and then saves the model.
 */
import { html, type Markup } from "../../kit/html";
import { newId } from "../../kit/ids";
import { startedHere } from "../actions/started-here";
import { dialogActions, openAppDialog } from "../app-dialog";
import type { FormValues, RpChatApp } from "../app-types";
import type { CastCharacter } from "../model/story-data";
import { type FormRows, fields } from "../screens/form-fields";
import { isSearchedFor, searchBox, tools, withIcon } from "../screens/pieces";
import { avatar, btn, icon, note, pill, submitButton } from "../ui-components";
import { isNameTaken } from "./people";
import { putRecord } from "./story-records";
import { typedOver } from "./typed-changes";
import { keepUnsaved } from "./unsaved";

export function castScreen(app: RpChatApp): Markup {
  // Portraits are looked up by member id, so a renamed character keeps its picture.
  const { cast, portraits } = app.model.data;
  return html`${searchBox(app, "Search the live cast")}${tools(
    btn("add-cast", withIcon("plus", "Add character"), "primary"),
    btn("rebuild:cast", withIcon("refresh", "Canonical autofill")),
  )}<div class="people-list">${cast
    .filter((member) => isSearchedFor(app, member))
    .map(
      (member) =>
        html`<button type="button" class="person-row" data-action="edit-cast:${member.id}">${avatar(member.name, portraits[member.id])}<span class="person-words"><strong>${member.name}</strong><small>${member.role}</small></span>${pill(app.model.present(member) ? "On scene" : member.origin)}${icon("arrow")}</button>`,
    )}</div>${note(
    "Live cast is separate from World Bible character history. Identity stays stable when pictures or display names change.",
  )}`;
}

const CHARACTER: FormRows = [
  { name: "name", label: "Name", extra: { required: true } },
  { name: "role", label: "Role" },
  { name: "notes", label: "Notes", as: "area" },
];
/**
 * Shown for a new character only. The value "Library" is what the submission compares with; the
 * label can change freely.
 */
const ORIGIN: FormRows = [
  {
    name: "origin",
    label: "Character source",
    as: ["RP only", { value: "Library", label: "Library (synthetic fixture)" }],
  },
];

const formOf = ({ name = "", role = "", notes = "" }: Partial<CastCharacter> = {}): FormValues => ({
  name,
  role,
  notes,
});

/** Edits a member of the cast, or adds one. */
export function castEditor(app: RpChatApp, member?: CastCharacter): void {
  let opened = formOf(member);
  // Chosen once per opening, outside the callback. If a new character is submitted twice from the
  // same dialog, the second submission finds the first by this id and changes it.
  const id = member?.id ?? newId();
  openAppDialog(
    app,
    member ? "Edit RP character" : "Add RP character",
    html`${fields(CHARACTER, opened)}${!member && fields(ORIGIN)}${dialogActions(
      member && [
        btn(`remove-cast:${id}`, "Remove from this RP", "danger"),
        btn("master-studio", "Full Character Studio", "plain"),
      ],
      submitButton("Save RP character"),
    )}`,
    async (typed) => {
      const { cast } = app.model.data;
      const started = startedHere(app);
      const now = cast.find((each) => each.id === id);
      const { name = "", role = "", notes = "", ...others } = now ? typedOver(formOf(now), opened, typed) : typed;
      // Checked before the cast is touched, so a refused name leaves it as it was.
      if (isNameTaken(cast, id, name)) {
        throw new Error("That character already exists; edit the existing identity instead.");
      }
      // The member as stored now comes first, then the one that the editor opened with, in case it
      // has left the cast since. Only a character that is neither takes its origin from the form,
      // and anything but "Library" becomes "RP only".
      const known: Partial<CastCharacter> = now ??
        member ?? { origin: others.origin === "Library" ? "Library" : "RP only" };
      // The order matters: origin and presence are defaults that a known member overrides, while
      // the id and the form's values come after it and win.
      putRecord(cast, {
        origin: "RP only",
        presence: "unknown",
        ...known,
        id,
        name,
        role,
        notes,
        present: known.present ?? false,
      });
      // The next submission from this dialog is measured against what was submitted last, not
      // against the first opening.
      opened = typed;
      forgetUnsaved();
      await app.model.save();
      started.finish();
    },
  );
  // The callback above can use this constant because it runs on submission, after this line. New
  // characters share the key "new", since their id differs at each opening and would never lead
  // back to the kept text.
  const forgetUnsaved = keepUnsaved(app, `cast ${member?.id ?? "new"}`);
}
