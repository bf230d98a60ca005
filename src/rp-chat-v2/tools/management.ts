import { btn, note, submitButton } from "../../conversation/ui-components";
import { html, type Markup } from "../../kit/html";
import { confirmFirst, dialogActions, openAppDialog } from "../app/app-dialog";
import type { RpChatApp } from "../app/app-types";
import { changeAndSave } from "../app/change-and-save";
import { startedHere } from "../app/started-here";
import { toast } from "../app/toast";
import type { Action, Actions, Tool } from "../app/tool";
import { fields } from "./form-fields";
import { tools } from "./pieces";

const managementScreen = ({ model }: RpChatApp): Markup =>
  html`<section class="card"><h2>${model.data.title}</h2><p>Manage this saved story.</p>${tools(
    btn("clone-full", "Clone entire RP"),
    btn("clone-partial", "Clone partially"),
    btn("refresh-rp", "Refresh RP"),
    btn("reset-rp", "Reset RP settings", "plain"),
  )}</section>`;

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

const copying = new WeakSet<RpChatApp>();

/** One copy at a time: a second press while the first is being made makes no other. */
async function copy(app: RpChatApp, turn: number | null, made: string): Promise<void> {
  if (copying.has(app)) return;
  copying.add(app);
  const started = startedHere(app);
  toast(app, "Creating your copy…");
  try {
    await app.model.clone(turn);
    started.finish(made);
  } finally {
    copying.delete(app);
  }
}

const clonePartial: Action = (app) => {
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

const ACTIONS: Actions = {
  "reset-generation"(app) {
    const { model } = app;
    askToReset(app, "Reset only generation preferences", () =>
      model.set("settings", { ...model.data.settings, ...GENERATION }),
    );
  },
  "reset-rp"(app) {
    const { model } = app;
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

export const management: Tool = {
  route: "management",
  title: "RP Management",
  subtitle: "Manage, copy and back up your RP.",
  parent: "group/management",
  screen: managementScreen,
  actions: ACTIONS,
};
