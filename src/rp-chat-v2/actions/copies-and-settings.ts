/*
 * Resets an RP's settings, copies the RP and reloads it. Resets ask first and then run through
 * `changeAndSave`. Both kinds of copy go through `copy`, which reports through `startedHere`, as
 * reloading does, so a dialog opened meanwhile isn't closed by the result.
 */
import { note, submitButton } from "../../conversation/ui-components";
import { html } from "../../kit/html";
import { confirmFirst, dialogActions, openAppDialog } from "../app/app-dialog";
import type { Action, Actions, RpChatApp } from "../app/app-types";
import { toast } from "../app/toast";
import { fields } from "../screens/form-fields";
import { changeAndSave } from "./change-and-save";
import { startedHere } from "./started-here";

const GENERATION = {
  length: "Dynamic",
  creativity: "Balanced",
  variety: "Balanced",
  model: "fixture-default",
  temperature: "0.7",
  topP: "0.9",
};
const PRESENTATION = { pov: "My POV", grammar: "Third person" };

function askToReset(app: RpChatApp, what: string, reset: () => void): void {
  confirmFirst(
    app,
    "Reset settings?",
    `${what}? Messages, portraits, memories and canon will be preserved.`,
    () => changeAndSave(app, reset, "Settings reset; story preserved."),
    "Reset settings",
  );
}

/**
 * Kept by app, so that one app's copy doesn't block another's, and weakly, so that an app no
 * longer in use can be freed.
 */
const copying = new WeakSet<RpChatApp>();

/** One copy at a time: a second press while the first is being made makes no other. */
async function copy(app: RpChatApp, turn: number | null, made: string): Promise<void> {
  if (copying.has(app)) return;
  copying.add(app);
  // Has to come before the wait, since it remembers the screen and dialog of this moment.
  const started = startedHere(app);
  toast(app, "Creating your copy…");
  try {
    // Null copies the whole RP; a number is the zero-based index of the last turn to copy.
    await app.model.clone(turn);
    started.finish(made);
  } finally {
    // Also runs when cloning fails; otherwise the app could never copy again.
    copying.delete(app);
  }
}

const clonePartial: Action = (app) => {
  // If turns 0 and 2 are committed and 1 is not, the choices read 1 and 3 but carry the values "0"
  // and "2".
  const cuts = app.model.rp.turns.flatMap(({ committedVariantId }, turn) =>
    committedVariantId ? [{ value: String(turn), label: `Through committed AI turn ${turn + 1}` }] : [],
  );
  openAppDialog(
    app,
    "Clone partially",
    html`${fields([{ name: "cut", label: "Last canonical turn to copy", as: cuts }])}${note(
      "Only selected committed alternatives up to this point are copied. Rejected facts and candidates are excluded.",
    )}${dialogActions(submitButton("Create partial copy", "primary", { disabled: cuts.length === 0 }))}`,
    ({ cut }) => copy(app, Number(cut), "Saved partial copy opened."),
  );
};

export const MANAGEMENT_ACTIONS: Actions = {
  "reset-generation"(app) {
    const { model } = app;
    // The defaults are spread last, so they win, while settings they don't name, such as `pov`,
    // stay.
    askToReset(app, "Reset only generation preferences", () =>
      model.set("settings", { ...model.data.settings, ...GENERATION }),
    );
  },
  "reset-rp"(app) {
    const { model } = app;
    // The background is kept outside `settings` and needs its own reset.
    askToReset(app, "Reset RP presentation and generation preferences", () => {
      model.set("settings", { ...model.data.settings, ...GENERATION, ...PRESENTATION });
      model.set("background", "Off");
    });
  },
  "clone-full": (app) =>
    confirmFirst(
      app,
      "Clone this RP?",
      "Create a separate saved copy of this RP. The original stays unchanged.",
      () => copy(app, null, "Saved copy opened."),
      "Create copy",
    ),
  "clone-partial": clonePartial,
  async "refresh-rp"(app) {
    const started = startedHere(app);
    await app.model.open(app.model.activeId);
    started.finish("Saved RP reloaded; no reply generated.");
  },
};
