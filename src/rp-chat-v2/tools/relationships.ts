/*
 * Shows the current relationships of a story as cards, and lets a member add, edit or remove them.
 * Adding and editing share `relationEditor`, which turns a record into form values with `formOf`
 * and back into a record with `written`. A pair has no direction and may occur only once, which
 * `written` checks before it returns anything. People who have left the cast are still named and
 * can still be chosen in their old pairs.
 */
import "../editors/records.css";
import { btn, empty, icon, initials, note, pill, submitButton } from "../../conversation/ui-components";
import { html, type Markup } from "../../kit/html";
import { newId } from "../../kit/ids";
import { textOf } from "../../kit/read";
import { confirmFirst, dialogActions } from "../app/app-dialog";
import type { FormValues, RpChatApp } from "../app/app-types";
import { changeAndSave } from "../app/change-and-save";
import { type FormRows, fields } from "../app/form-fields";
import type { Tool } from "../app/tool";
import { wholeId } from "../app/whole-id";
import { found } from "../editors/found-record";
import { nameInPair, peopleOf, withNames } from "../editors/people";
import { type Known, openRecordDialog } from "../editors/record-dialog";
import { dropRecord } from "../editors/story-records";
import type { LiveRelationship, RpData } from "../model/story-data";
import { tools, withIcon } from "./pieces";

function relationshipsScreen({ model }: RpChatApp): Markup {
  const { data } = model;
  return html`${tools(
    btn("add-relationship", withIcon("plus", "Add a relationship"), "primary"),
    btn("rebuild:relationships", withIcon("refresh", "Canonical autofill")),
  )}${data.relationships.map((pair) => relationshipCard(data, pair))}${
    data.relationships.length === 0 && empty("No live relationships yet.")
  }${note("Each pair has its own current dynamics. Established relationship history remains in World Bible.")}`;
}

function relationshipCard(data: RpData, pair: LiveRelationship): Markup {
  const { id, phase, summary, trust, affection } = pair;
  // Names and initials keep the order of `a` and `b`. They are looked up through the pair, because
  // either person may no longer be in the cast.
  const names = [pair.a, pair.b].map((person) => nameInPair(data, pair, person));
  const [first, second] = names.map(initials);
  return html`<button type="button" class="tile record-card relationship-card" data-action="edit-relationship:${id}"><span class="pair" aria-hidden="true"><span>${first}</span>${icon("heart")}<span>${second}</span></span><h3><bdi>${names[0]}</bdi> & <bdi>${names[1]}</bdi></h3>${phase && pill(phase)}<p>${summary}</p><span class="measures"><span>Trust <strong>${trust}</strong></span><span>Closeness <strong>${affection}</strong></span></span></button>`;
}

const DYNAMICS: FormRows = [
  [
    { name: "phase", label: "Current phase" },
    { name: "status", label: "Short status" },
    { name: "trust", label: "Trust" },
    { name: "affection", label: "Affection / closeness" },
  ],
  { name: "summary", label: "Relationship summary", as: "area" },
  { name: "hurt", label: "Unresolved hurt or tension", as: "area" },
  { name: "habits", label: "Habits", as: "area" },
];
/**
 * The fields that `formOf` copies from a record as text. A field that is added to `DYNAMICS` has
 * to be added here too, or the form opens without its stored value.
 */
const TEXTS = ["phase", "status", "trust", "affection", "summary", "hurt", "habits"] as const;

/** A new one joins the persona and the first of the cast. The hurt is kept under two names; the newer one counts. */
const formOf = ({ persona, cast }: RpData, pair: Known<LiveRelationship>): FormValues => ({
  a: pair.a ?? persona.id,
  b: pair.b ?? cast[0]?.id ?? persona.id,
  ...Object.fromEntries(TEXTS.map((name) => [name, textOf(pair[name])])),
  hurt: textOf(pair.unresolvedHurt) || textOf(pair.hurt),
});

/** Somebody who has left the cast stays a choice in the relationships they were part of. */
function pairFields(data: RpData, pair?: LiveRelationship): FormRows {
  const people = peopleOf(data);
  // Without these options, the form would have no choice that matches the stored id of somebody
  // who has left. A new pair has nobody to look up, so the list is empty then.
  const gone = (pair ? [pair.a, pair.b] : [])
    .filter((id) => !people.some((person) => person.id === id))
    .map((id) => ({ id, name: pair ? nameInPair(data, pair, id) : "" }));
  const options = [...people, ...gone].map(({ id, name }) => ({ value: id, label: name }));
  return [
    [
      { name: "a", label: "First person", as: options },
      { name: "b", label: "Second person", as: options },
    ],
  ];
}

/** Edits the relationship of a pair, or adds one. */
function relationEditor(app: RpChatApp, pair?: LiveRelationship): void {
  // An existing pair keeps its unsaved input under its own id, while all new ones share the key
  // `relationship new`. A new record starts with nothing but an id, and `formOf` supplies the two
  // people.
  openRecordDialog<LiveRelationship>(app, {
    title: pair ? "Edit live relationship" : "Add live relationship",
    unsaved: `relationship ${pair?.id ?? "new"}`,
    record: pair ?? { id: newId() },
    rows: ({ relationships }) => relationships,
    formOf,
    body: (form) =>
      html`${fields(pairFields(app.model.data, pair), form)}${note(
        "Each pair has its own current relationship. Historical world facts remain separate.",
      )}${fields(DYNAMICS, form)}${dialogActions(
        pair && btn(`remove-relationship:${pair.id}`, "Remove", "danger"),
        submitButton("Save relationship"),
      )}`,
    // Returns the record to store, and doesn't touch the list itself. Throwing refuses the form
    // before anything is changed.
    written(data, known, form) {
      const { relationships } = data;
      const { a = "", b = "" } = form;
      // Also catches the form's own defaults: in a story without a cast, a new pair opens with the
      // persona on both sides. Two missing values are refused too, as both become empty texts.
      if (a === b) throw new Error("Choose two different people.");
      // The record being edited is left out, or saving it with the same two people would count as
      // a duplicate of itself.
      if (relationships.some((each) => each.id !== known.id && isPair(each, a, b))) {
        throw new Error("This pair already has a live relationship.");
      }
      // The hurt is written under both names. `formOf` prefers `unresolvedHurt`, so an old text
      // there would return after an edit if only `hurt` were replaced. In the last argument
      // `known` comes after the form's values: an existing pair passes its former two people, a
      // new one those just chosen.
      return withNames(data, { ...known, ...form, a, b, unresolvedHurt: form.hurt }, { a, b, ...known });
    },
  });
}

/**
 * The order of the two doesn't matter: Robin and Wren are the same pair as Wren and Robin.
 */
const isPair = (pair: LiveRelationship, a: string, b: string): boolean =>
  (pair.a === a && pair.b === b) || (pair.a === b && pair.b === a);

export const relationships: Tool = {
  route: "relationships",
  title: "Live Relationships",
  parent: "group/characters",
  icon: "relationships",
  screen: relationshipsScreen,
  actions: {
    "add-relationship": (app) => relationEditor(app),
    "edit-relationship": (app, args) => relationEditor(app, found(app.model.data.relationships, wholeId(args))),
    "remove-relationship"(app, args) {
      // The id is taken before the question is asked, so the confirmed removal concerns the pair
      // whose button was pressed. The record is dropped only inside `changeAndSave`, after
      // confirmation.
      const id = wholeId(args);
      const text = "Remove only this RP’s live relationship record. World Bible history stays unchanged.";
      const remove = () => dropRecord(app.model.data.relationships, id);
      confirmFirst(app, "Remove this pair?", text, () => changeAndSave(app, remove), "Remove relationship");
    },
  },
};
