/*
 * Lets a member choose which saved persona they play as in this RP. The personas are fetched
 * first; without any, the dialog links to the page that creates one. Submitting puts the choice
 * into the story's data and saves it, and a failed save takes it back.
 */
import { note, submitButton } from "../../conversation/ui-components";
import { pageAddress } from "../../kit/address";
import { html } from "../../kit/html";
import { partner } from "../../kit/publish";
import { recordsOf, wordOf } from "../../kit/read";
import { dialogActions, openAppDialog } from "../app/app-dialog";
import type { Actions } from "../app/app-types";
import { fields } from "../screens/form-fields";
import { startedHere } from "./started-here";

export const PERSONA_ACTIONS: Actions = {
  "master-studio": ({ navigate }) => navigate("cast"),

  async "change-persona"(app) {
    // Taken before the request: a member who has gone to another screen by the time it answers
    // gets no dialog.
    const { route } = app.state;
    const answer = await partner("RerozoraBackend")?.edge("zeduzururizi-core", "list_personas");
    if (app.state.route !== route) return;
    const personas = recordsOf(answer).map(({ id, name }) => ({ id: wordOf(id), name: wordOf(name) }));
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
        // The form hands over only the id; the name comes from the list that was fetched for this
        // dialog.
        const chosen = personas.find((each) => each.id === id);
        if (!chosen) throw new Error("Choose a saved Persona.");
        const { model } = app;
        const started = startedHere(app);
        const before = model.data.persona;
        // Choosing the present persona again changes nothing, but still saves.
        if (chosen.id !== before.id) model.set("persona", chosen);
        try {
          await model.save();
        } catch (failure) {
          // Only this choice is undone. If another persona was set while saving, it stays.
          if (model.data.persona.id === chosen.id) model.set("persona", before);
          // Passed on so that the caller learns of the failure; `finish` isn't reached, so the
          // dialog isn't closed here.
          throw failure;
        }
        started.finish();
      },
    );
  },
};
