/*
 * Edits the persona being played in this story. All fields sit in one form, and app.state.filter
 * decides which of them are visible. Typed text lives in a draft named by formOf until the form is
 * saved, when writePersona checks it and hands the merged persona to playPersona. Autofill only
 * touches the form and its draft, so its results still have to be saved. The portrait goes its own
 * way through saveImage, outside the form.
 */
import "./persona-editor.css";
import { btn, icon } from "../../chat-ui/ui-components";
import { isolateBidi } from "../../kit/bidi";
import { attributes, html, type Markup } from "../../kit/html";
import { pluralize } from "../../kit/pluralize";
import type { RpChatApp } from "../app/app-types";
import { type FormField, fields, toolForm } from "../app/form-fields";
import { fillForm, valuesOf } from "../app/form-values";
import { draftChanges, saveFormDraft } from "../app/forms";
import { toast } from "../app/toast";
import type { Action, FormWriter, Tool } from "../app/tool";
import { playPersona } from "../model/names";
import { currentPersona, type RpPersona } from "../model/persona";
import { personaCard } from "./persona-card";
import { fillsFor } from "./personas-to-play";
import { chosenPicture } from "./pictures";
import { saveImage } from "./save-image";
import { buttonRow, segments, withIcon } from "./screen-parts";

/** Each persona has a form of its own, so that unsaved text for one never appears in that of another. */
export const formOf = (id: string): string => `persona/${id || "unnamed"}`;

/**
 * These names double as filter values: the tab buttons set them, and the fields name one of them
 * as their tab. "Appearance" has no fields, as it shows the portrait picker instead.
 */
const TABS = ["General", "Appearance", "Background", "Notes"];

interface PersonaField extends FormField<keyof RpPersona> {
  tab: (typeof TABS)[number];
  isBasic?: boolean;
  limit?: number;
}

const FIELDS: readonly PersonaField[] = [
  { name: "name", label: "RP display name", tab: "General", isBasic: true },
  { name: "role", label: "Role in this story", tab: "General", isBasic: true },
  { name: "shortDescription", label: "Short description", as: "area", limit: 500, tab: "General", isBasic: true },
  { name: "notes", label: "RP notes (private)", as: "area", limit: 1000, tab: "Notes", isBasic: true },
  { name: "background", label: "RP background", as: "area", tab: "Background" },
];

/** All fields are always on the page, and some of them are hidden. So the form saves all of them. */
function editorScreen(app: RpChatApp): Markup {
  const persona = currentPersona(app.model.data);
  const { filter } = app.state;
  // Any filter that is not a tab name means the basic view, including the "All" that the Basic
  // edit button sets. That view shows the fields marked isBasic from several tabs together, while
  // "background" appears in its own tab alone.
  const isBasic = !TABS.includes(filter);
  // The draft goes over the stored values, so that the counters below measure the text as typed
  // and not as last saved.
  const typed: Partial<RpPersona> = { ...persona, ...draftChanges(app, formOf(persona.id)) };
  const field = ({ tab, isBasic: isBasicField, limit, ...row }: PersonaField) => {
    const isShown = isBasic ? isBasicField : tab === filter;
    const text = typed[row.name] ?? "";
    // A hidden field must not be required: the browser would refuse to submit an empty one without
    // being able to point to it. The maximum grows with text that is already stored, so 620
    // characters under a limit of 500 give 620 and the old text still fits.
    const extra = {
      required: isShown && row.name === "name",
      maxlength: limit && Math.max(limit, persona[row.name]?.length ?? 0),
    };
    return html`<div ${attributes({ hidden: !isShown })}>${fields([{ ...row, extra }], { ...persona })}${
      limit && html`<small class="written-so-far">${text.length}/${limit}</small>`
    }</div>`;
  };
  // On the Appearance tab the form is hidden, not left out, so fillFromStory can find it and typed
  // text stays in place.
  const isForm = filter !== "Appearance";
  return html`
    ${personaCard(
      app,
      html`<span class="eyebrow">PLAYING AS</span><h2>${persona.name}</h2><p>${persona.role}</p>`,
      btn("filter:Appearance", icon("edit"), "icon-button", { "aria-label": "Edit RP portrait" }),
    )}
    ${
      !isBasic &&
      html`
        ${segments("Persona editor sections", "filter", TABS, filter)}
        ${btn("fill-persona", withIcon("spark", "Autofill from RP"))}
      `
    }
    ${isForm || portraitField}
    <div ${attributes({ hidden: !isForm })}>${toolForm(formOf(persona.id), FIELDS.map(field))}</div>
    ${buttonRow(
      // One button for both directions, so that it keeps the focus.
      btn(`filter:${isBasic ? "General" : "All"}`, `${isBasic ? "Advanced" : "Basic"} edit`, "secondary", {
        id: "edit-depth",
      }),
      html`<button type="button" class="btn" data-route="persona">Choose persona</button>`,
    )}
  `;
}

const portraitField = html`<section class="portrait-field">
  <h2>RP portrait</h2>
  <label class="btn">
    ${icon("image")}Choose RP portrait
    <input type="file" id="persona-portrait" class="visually-hidden" accept="image/png,image/jpeg,image/webp">
  </label>
  <p class="muted">This portrait applies to this RP only.</p>
</section>`;

const writePersona: FormWriter = ({ model }, _values, changes, id) => {
  const { persona } = model.data;
  // The persona may have changed since this form was drawn, and its text must not end up in
  // another one. Both sides pass through formOf because a persona with an empty id has the form
  // name "persona/unnamed", and would otherwise not match.
  if (formOf(id) !== formOf(persona.id))
    throw new Error(
      `You’re now playing as ${isolateBidi(persona.name)}. To save your changes, choose the persona that you were editing.`,
    );
  // An undefined name means that it was not changed. The check is repeated here because the field
  // is not required while its tab is hidden, and because spaces alone would satisfy the browser.
  if (changes.name !== undefined && !changes.name.trim()) throw new Error("Give your persona a name.");
  playPersona(model.data, { ...persona, ...changes });
};

const fillFromStory: Action = (app) => {
  const persona = currentPersona(app.model.data);
  // The form id contains a slash, which has to be escaped in a selector.
  const form = app.root.querySelector<HTMLFormElement>(`form#${CSS.escape(formOf(persona.id))}`);
  if (!form) return;
  // The values come from the form and not from the stored persona, so text that is typed but not
  // yet saved is taken into account.
  const fills = fillsFor(persona, valuesOf(form));
  const count = Object.keys(fills).length;
  fillForm(form, fills);
  // The draft has to be saved before the render, since editorScreen takes its character counts
  // from the draft.
  saveFormDraft(app, form);
  app.render();
  toast(
    app,
    count > 0
      ? `Filled ${pluralize(count, "empty field")} from known RP persona details. Review and save changes.`
      : "No additional known RP persona details to fill. Existing text was kept.",
  );
};

export const personaEditor: Tool = {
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
