import { btn, note, submitButton } from "../../conversation/ui-components";
import { pageAddress } from "../../kit/address";
import { html, type Markup } from "../../kit/html";
import { partner } from "../../kit/publish";
import { listPersonas } from "../../service/personas";
import { dialogActions, openAppDialog } from "../app/app-dialog";
import type { RpChatApp } from "../app/app-types";
import { startedHere } from "../app/started-here";
import type { Action, Tool } from "../app/tool";
import type { RpPersona } from "../model/story-data";
import { type FormRows, fields, toolForm } from "./form-fields";
import { personaCard } from "./persona-card";
import { tools } from "./pieces";

const PERSONA: FormRows<keyof RpPersona> = [
  { name: "name", label: "RP display name", extra: { required: true } },
  { name: "role", label: "Role in this story" },
  { name: "notes", label: "RP notes", as: "area" },
];

function personaScreen(app: RpChatApp): Markup {
  const { persona } = app.model.data;
  return html`${personaCard(app, html`<span class="eyebrow">PLAYING AS</span><h2>${persona.name}</h2><p>${persona.role}</p>`)}${toolForm(
    "persona",
    fields(PERSONA, persona),
  )}${tools(btn("change-persona", "Change persona"), btn("master-studio", "Edit saved persona", "plain"))}${note(
    "The persona editor outside RP is not part of this prototype. RP edits do not change master profiles.",
  )}`;
}

const changePersona: Action = async (app) => {
  const { route } = app.state;
  const service = partner("RerozoraBackend");
  const personas = service ? await listPersonas(service) : [];
  if (app.state.route !== route) return;
  if (personas.length === 0) {
    return openAppDialog(
      app,
      "Choose a Persona",
      html`<p>Create a Persona before changing who you play as.</p>${dialogActions(
        html`<a class="btn primary" href="${pageAddress("persona-create")}">Create Persona</a>`,
      )}`,
    );
  }
  const options = personas.map(({ id, name }) => ({ value: id, label: name }));
  openAppDialog(
    app,
    "Change Persona",
    html`${fields([{ name: "persona", label: "Playing as", as: options }], { persona: app.model.data.persona.id })}${note(
      "This affects future RP context only. Your saved master Persona stays unchanged.",
    )}${dialogActions(submitButton("Use from now on"))}`,
    async ({ persona: id }) => {
      const chosen = personas.find((each) => each.id === id);
      if (!chosen) throw new Error("Choose a saved Persona.");
      const { model } = app;
      const started = startedHere(app);
      const outcome = await model.change((data) => {
        if (chosen.id !== data.persona.id) data.persona = { id: chosen.id, name: chosen.name };
      });
      started.finish(outcome === "later" ? model.words.later : undefined);
    },
  );
};

export const persona: Tool = {
  route: "persona",
  title: "Playing As",
  subtitle: "Choose the persona you are playing in this RP.",
  parent: "group/characters",
  screen: personaScreen,
  forms: {
    persona: ({ model }, _values, changes) => model.set("persona", { ...model.data.persona, ...changes }),
  },
  actions: { "master-studio": ({ navigate }) => navigate("cast"), "change-persona": changePersona },
};
