/*
 * Shows who the member plays as and lets them switch between two sample names. The button opens a
 * dialog, and submitting it passes the chosen name to playPersona inside changeAndSave, so the
 * change and its saving go together. Everything not replaced here comes from the usual persona
 * tool.
 */
import { btn, icon, note, select, submitButton } from "../../../chat-ui/ui-components";
import { html, type Markup } from "../../../kit/html";
import { dialogActions, openAppDialog } from "../../app/app-dialog";
import type { RpChatApp } from "../../app/app-types";
import { changeAndSave } from "../../app/change-and-save";
import type { Tool } from "../../app/tool";
import { playPersona } from "../../model/names";
import { currentPersona } from "../../model/persona";
import { personaCard } from "../../tools/persona-card";
import { persona } from "../../tools/persona-picker";
import { buttonRow } from "../../tools/screen-parts";

/**
 * The chosen entry is used directly as the persona's name.
 */
const SAMPLES = ["Wren", "Rowan"];

const screen = (app: RpChatApp): Markup => {
  const { name, role } = currentPersona(app.model.data);
  return html`
    ${personaCard(app, html`<span class="eyebrow">PLAYING AS</span><h2>${name}</h2><p>${role}</p>`)}
    ${buttonRow(
      btn("change-persona", "Change persona"),
      html`<button type="button" class="btn" data-route="persona/edit">${icon("edit")}Edit persona</button>`,
    )}
  `;
};

/** Offers two made-up personas instead of the member's own ones. That is enough to try out changing the persona. */
export const offlinePersona: Tool = {
  ...persona,
  subtitle: "Choose who you’re playing as in this RP.",
  screen,
  actions: {
    "change-persona": (app) =>
      openAppDialog(
        app,
        "Change persona",
        html`
          ${select("persona", "Synthetic personas", SAMPLES, app.model.data.persona.name)}
          ${note("This affects future RP context only. No saved master persona is changed.")}
          ${dialogActions(submitButton("Use from now on"))}
        `,
        ({ persona: name = "" }) =>
          changeAndSave(app, (data) => {
            // Only the name is replaced, and the other fields of the stored persona carry over.
            // Going from "Wren" to "Rowan" therefore leaves the rest of the description as it was.
            playPersona(data, { ...data.persona, name });
          }),
      ),
  },
};
