/*
 * Holds both the list of personas to play and the editor for the one in play, as two tools. The
 * list reads saved personas from the account's store, and playAs replaces data.persona, opens the
 * editor, drops the old draft and fetches a picture if one is needed. The editor keeps all its
 * fields in one form, with app.state.filter deciding what is visible. Typed text stays in a draft
 * under formOf until writePersona stores it, and autofill changes only the form and that draft.
 */
import "./persona.css";
import { accountStore } from "../../backend/account-store";
import { avatar, btn, icon } from "../../conversation/ui-components";
import { pageAddress } from "../../kit/address";
import { attributes, html, type Markup } from "../../kit/html";
import { recordOf } from "../../kit/read";
import { readJson } from "../../kit/storage";
import { type LocalPersona, PERSONAS_KEY, readPersonaStore } from "../../persona-components/store/personas";
import type { RpChatApp } from "../app/app-types";
import { fillForm, keepTyped, typedInto, valuesOf } from "../app/forms";
import { toast } from "../app/toast";
import type { Action, FormWriter, Tool } from "../app/tool";
import { wholeId } from "../app/whole-id";
import { detailsInStory } from "../model/persona";
import type { RpPersona } from "../model/story-data";
import { type FormField, fields, toolForm } from "./form-fields";
import { personaCard } from "./persona-card";
import { fillsFor, othersToPlay, playedAs, playedId } from "./personas-to-play";
import { chosenPicture } from "./pictures";
import { choice, isSearchedFor, searchBox, tools } from "./pieces";
import { saveImage } from "./save-image";

/**
 * Read afresh at every call, with an empty list when nothing is stored.
 */
const kept = (): LocalPersona[] => readJson(accountStore, PERSONAS_KEY, readPersonaStore)?.personas ?? [];

/** Whom one plays, and whom one could play instead. */
function pickerScreen(app: RpChatApp): Markup {
  const { persona, portraits } = app.model.data;
  // The ids become story ids at once, so that the pressed state, the row keys and the "play-as"
  // actions can all be compared with persona.id.
  const others = othersToPlay(persona, kept()).map(({ id, name, role, description, image }) => ({
    id: playedId(id),
    name,
    text: String(role || description),
    image,
  }));
  // Role comes before description as the second line of a row, and the search looks through the
  // name and that line. The persona in play is filtered like the rest; the entry for a new one is
  // not.
  const shown = [
    { ...persona, text: persona.role || persona.shortDescription || "", image: portraits[persona.id] },
    ...others,
  ].filter(({ name, text }) => isSearchedFor(app, [`${name} ${text}`]));
  return html`${searchBox(app, "Search Personas...")}<ul class="people-list">${shown.map(
    ({ id, name, text, image }) =>
      html`<li data-key="${id}"><button type="button" class="tile person-row" data-action="play-as:${id}" aria-pressed="${String(id === persona.id)}">${avatar(name, image)}<span class="person-words"><strong>${name}</strong><small>${text}</small></span>${icon(id === persona.id ? "check" : "arrow")}</button></li>`,
  )}<li data-key="new persona"><a class="tile person-row" href="${pageAddress("persona-create")}"><span class="avatar">${icon("plus")}</span><span class="person-words"><strong>Create new Persona</strong><small>Start from scratch</small></span>${icon("arrow")}</a></li></ul>`;
}

/** The choice is saved at once. Its picture comes after it, and takes nothing else along when it fails. */
const playAs: Action = async (app, args) => {
  const { model } = app;
  const id = wholeId(args);
  // Kept aside because data.persona is replaced further down, and the draft to remove belongs to
  // the persona being left.
  const before = model.data.persona.id;
  // Choosing the same persona again must not replace it, as that would go back to the saved
  // version and drop its draft.
  if (id === before) return app.navigate("persona/edit");
  const chosen = kept().find((each) => playedId(each.id) === id);
  // The store is read again on the press, so a persona removed since the list was drawn ends here,
  // before anything changes.
  if (!chosen) throw new Error("Choose a saved Persona.");
  // What the story's scene knows of this id is looked up before the change starts and passed to
  // playedAs along with the saved persona.
  const known = detailsInStory(recordOf(model.bundle.rawBundle.state).scene, id);
  const saving = model.change((data) => {
    data.persona = playedAs(chosen, known);
  });
  // Opens the editor while the save is still running; the steps after the await happen with the
  // editor already open.
  app.navigate("persona/edit");
  const outcome = await saving;
  // Removed only after the save has settled: if it throws, the draft is still there. This happens
  // outside model.change, which is why persist is called separately.
  delete model.data.formDrafts[formOf(before)];
  model.persist();
  if (outcome === "later") toast(app, model.words.later);
  // A portrait that the story already holds for this id is kept in preference to the saved image.
  if (chosen.image && !model.data.portraits[id]) await saveImage(app, id, chosen.image);
};

/**
 * Used both as labels and as filter values, so a renamed tab must also be renamed in the fields
 * and in the comparisons with "Appearance".
 */
const TABS = ["General", "Appearance", "Background", "Notes"];

interface PersonaField extends FormField<keyof RpPersona> {
  tab: (typeof TABS)[number];
  /**
   * Marks a field that the basic view shows too, whichever tab it belongs to.
   */
  isBasic?: boolean;
  /**
   * Counted in characters. Fields without it get neither a maximum nor a counter.
   */
  limit?: number;
}

const FIELDS: readonly PersonaField[] = [
  { name: "name", label: "RP display name", tab: "General", isBasic: true },
  { name: "role", label: "Role in this story", tab: "General", isBasic: true },
  { name: "shortDescription", label: "Short description", as: "area", limit: 500, tab: "General", isBasic: true },
  { name: "notes", label: "RP notes (private)", as: "area", limit: 1000, tab: "Notes", isBasic: true },
  { name: "background", label: "RP background", as: "area", tab: "Background" },
];

/** The persona's draft is its own, so that the next one begins with what is known of it. */
const formOf = (id: string): string => `persona/${id}`;

/** The whole form is always there, whichever part of it is shown. */
function editorScreen(app: RpChatApp): Markup {
  const { persona } = app.model.data;
  const { filter } = app.state;
  // Whatever is not a tab name counts as the basic view, so "All" works without being listed in
  // TABS.
  const isBasic = !TABS.includes(filter);
  // Unsaved text wins over stored text here, which keeps the counters in step with what the member
  // has typed.
  const typed: Partial<RpPersona> = { ...persona, ...typedInto(app, formOf(persona.id)) };
  const field = ({ tab, isBasic: isAlwaysShown, limit, ...row }: PersonaField) => {
    const isShown = isBasic ? isAlwaysShown : tab === filter;
    const text = typed[row.name] ?? "";
    // The name is required only while visible, because a browser cannot show its message on a
    // hidden field and would just block the save. A stored text longer than the limit raises the
    // maximum: 1200 characters of notes under a limit of 1000 give 1200.
    const extra = {
      required: isShown && row.name === "name",
      maxlength: limit && Math.max(limit, persona[row.name]?.length ?? 0),
    };
    return html`<div ${attributes({ hidden: !isShown })}>${fields([{ ...row, extra }], { ...persona })}${
      limit && html`<small class="written-so-far">${text.length}/${limit}</small>`
    }</div>`;
  };
  return html`${personaCard(
    app,
    html`<span class="eyebrow">PLAYING AS</span><h2>${persona.name}</h2><p>${persona.role}</p>`,
    btn("filter:Appearance", icon("edit"), "icon-button", { "aria-label": "Edit RP portrait" }),
  )}${
    !isBasic &&
    html`${choice("Persona editor sections", "filter", TABS, filter)}${btn("fill-persona", "✧ Autofill from RP")}`
  }${filter === "Appearance" && portraitField}${html`<div ${attributes({ hidden: filter === "Appearance" })}>${toolForm(formOf(persona.id), FIELDS.map(field))}</div>`}${tools(
    isBasic ? btn("filter:General", "Advanced edit") : btn("filter:All", "Basic edit"),
    html`<button type="button" class="btn" data-route="persona">Choose persona</button>`,
  )}`;
}

/**
 * A file chosen here does not go through the form. The input's id is the key under files in
 * playedPersona, which saves the picture directly.
 */
const portraitField = html`<section class="portrait-field"><h2>RP portrait</h2><label class="btn">${icon("image")}Choose RP portrait<input type="file" id="persona-portrait" class="visually-hidden" accept="image/png,image/jpeg,image/webp"></label><p class="muted">This portrait applies to this RP only.</p></section>`;

const writePersona: FormWriter = ({ model }, _values, changes) => {
  // An unchanged name is undefined and passes. A name of spaces is refused here, since the
  // browser's own check would accept it and does not apply while the field is hidden.
  if (changes.name !== undefined && !changes.name.trim()) throw new Error("Give your persona a name.");
  // The changes go over the current persona, so that its id and whatever the form did not change
  // are kept.
  model.set("persona", { ...model.data.persona, ...changes });
  return undefined;
};

const fillFromStory: Action = (app) => {
  const { persona } = app.model.data;
  // Looks for the form by the current persona's id, escaped because of the slash in it. On the
  // Appearance tab the form is hidden but still found.
  const form = app.root.querySelector<HTMLFormElement>(`form#${CSS.escape(formOf(persona.id))}`);
  if (!form) return;
  // Compares with the values in the form, so that unsaved typing counts and not just what is
  // stored.
  const fills = fillsFor(persona, valuesOf(form));
  const count = Object.keys(fills).length;
  fillForm(form, fills);
  // Comes before the render, which reads the draft for its counters. Nothing reaches the persona
  // itself until the member saves the form.
  keepTyped(app, form);
  app.render();
  toast(
    app,
    count > 0
      ? `Filled ${count} empty ${count === 1 ? "field" : "fields"} from known RP persona details. Review and save changes.`
      : "No additional known RP persona details to fill. Existing text was kept.",
  );
};

/**
 * The bare route opens the list. Its action names match the part before the colon in the row
 * buttons.
 */
export const persona: Tool = {
  route: "persona",
  title: "Playing As",
  subtitle: "Choose the Persona you are playing as in this RP. You can edit existing Personas or create a new one.",
  parent: "group/characters",
  icon: "my_persona_playing_as",
  screen: pickerScreen,
  actions: {
    "play-as": playAs,
    "change-persona": ({ navigate }) => navigate("persona"),
  },
};

/**
 * This is where "persona/edit" leads, the address that playAs opens. The key under forms is the
 * part that the names made by formOf have in common, whatever the persona's id.
 */
export const playedPersona: Tool = {
  route: "persona/",
  title: "Playing As",
  icon: "profile",
  screen: editorScreen,
  forms: { "persona/": writePersona },
  files: {
    "persona-portrait": (app, file) => saveImage(app, app.model.data.persona.id, chosenPicture(file)),
  },
  actions: { "fill-persona": fillFromStory },
};
