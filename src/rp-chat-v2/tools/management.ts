/*
 * Builds the management pages: the hub that lists what can be done with a whole RP, a screen that
 * explains each step, and the actions behind their buttons. The screens hold only texts and a
 * button, whose name leads to an entry in `ACTIONS`. Resets and copies ask first in a dialog,
 * while a refresh runs at once. The actions hang on the hub, although the buttons stand on other
 * routes.
 */
import { btn, note, type StoryIcon, submitButton } from "../../chat-ui/ui-components";
import { pageAddress } from "../../kit/address";
import { html, type Markup } from "../../kit/html";
import { confirmFirst, dialogActions, openAppDialog } from "../app/app-dialog";
import type { RpChatApp } from "../app/app-types";
import { changeAndSave } from "../app/change-and-save";
import { refreshBeforeSave } from "../app/form-conflicts";
import { fields } from "../app/form-fields";
import { beginSlowAction } from "../app/slow-action";
import type { Action, Actions, Tool } from "../app/tool";
import { lazyModule } from "../hosts/lazy-module";
import { copyStory } from "./copy-story";
import { groupOf } from "./groups";
import { storyHistory } from "./history";
import { closingWords } from "./screen-parts";
import { GENERATION_DEFAULTS, PRESENTATION_DEFAULTS } from "./settings";
import { toolRows } from "./tool-rows";

/** The list of things that can be done with a whole RP. Each has a screen that explains it first. */
const hubScreen = (app: RpChatApp): Markup => {
  // The lookup may give undefined as far as its type goes, hence the empty lists below.
  const group = groupOf("management");
  const { title, persona } = app.model.data;
  return html`
    <section class="card"><h2>${title}</h2><p class="muted">Playing as <bdi>${persona.name}</bdi></p></section>
    ${toolRows(app, group?.links ?? [])}
    ${closingWords(...(group?.closing ?? []))}
  `;
};

/** A text for members, and another one for the preview. */
interface NoteTexts {
  /**
   * Shown when the model isn't local.
   */
  members: string;
  /**
   * Shown when the model is local.
   */
  preview: string;
}

/** A screen that explains what can be done with the RP, above the button that does it. */
const actionScreen = (
  route: string,
  icon: StoryIcon,
  [title, subtitle]: readonly [string, string],
  notes: readonly (string | NoteTexts)[],
  control?: Markup | ((app: RpChatApp) => Markup | false),
): Tool => ({
  route,
  title,
  subtitle,
  icon,
  parent: "group/management",
  // A plain string serves both kinds of reader. The control is a function where it depends on the
  // app, and may then give false to show nothing, as the Danger Zone does in the preview.
  screen: (app) =>
    html`
      ${notes.map((each) => note(typeof each === "string" ? each : app.model.isLocal ? each.preview : each.members))}
      ${typeof control === "function" ? control(app) : control}
      ${closingWords("Your story. Your way.")}
    `,
});

/**
 * The name in each `btn` has to be a key of `ACTIONS`, such as `clone-full`. The Danger Zone has a
 * link to My RPs instead of an action.
 */
const ACTION_SCREENS: readonly Tool[] = [
  actionScreen(
    "ref/full-clone",
    "duplicate",
    ["Full Clone", "Create an independent copy of this RP."],
    [
      {
        members: "You get a second RP just like this one. The original stays unchanged.",
        preview: "Copies the RP through the existing clone operation, preserving the original.",
      },
    ],
    btn("clone-full", "Create Full Clone", "primary"),
  ),
  actionScreen(
    "ref/partial-clone",
    "story_progression",
    ["Partial Clone", "Choose the canonical point to copy through."],
    [
      {
        members: "You get a second RP that ends where you choose. The original stays unchanged.",
        preview:
          "The existing clone operation copies committed alternatives through a selected turn. Category-based cloning is not supported by this controller.",
      },
    ],
    btn("clone-partial", "Choose Canonical Turn", "primary"),
  ),
  actionScreen(
    "ref/refresh",
    "story_time_progression",
    ["Refresh RP", "Reload the saved state of this RP."],
    ["Reload saved scene and cast", "Keep all messages and story history", "No new reply is generated"],
    btn("refresh-rp", "Refresh RP", "primary"),
  ),
  actionScreen(
    "ref/reset",
    "preferences",
    ["Reset RP Settings", "Reset presentation and generation preferences."],
    [
      "Reset generation and narration preferences",
      "Keep messages, portraits, memories and canon",
      "Background display returns to its reset default",
    ],
    btn("reset-rp", "Reset to Default Settings", "primary"),
  ),
  actionScreen(
    "ref/danger",
    "delete",
    ["Danger Zone", "Permanent deletion controls."],
    [
      {
        members:
          "You can’t delete an entire RP yet. Archive it in My RPs instead: it’s out of your way, and you can bring it back.",
        preview: "Delete Entire RP is not exposed by the current controller. No deletion is performed here.",
      },
    ],
    ({ model }) => !model.isLocal && html`<a class="btn" href="${pageAddress("rps")}">Open My RPs</a>`,
  ),
];

/**
 * `reset` is a function because it must run after the story has been read again. It has to take
 * the settings from the model when it runs; a copy made before the dialog opened would undo newer
 * changes from elsewhere. `what` comes without a question mark, which is added here.
 */
function askToReset(app: RpChatApp, what: string, reset: () => void): void {
  confirmFirst(
    app,
    "Reset settings?",
    `${what}? Messages, portraits, memories and canon will be preserved.`,
    async () => {
      // Reads the story first, since what another device has set in the meantime is to be reset as well.
      await refreshBeforeSave(app);
      await changeAndSave(app, reset, "Settings reset; story preserved.");
    },
    submitButton("Reset settings", "danger"),
  );
}

const clonePartial: Action = (app) => {
  // Offers only turns with a committed reply. The value is the turn's index from 0, and the label
  // counts from 1. If the first and third of three turns are committed, the choices are "0",
  // labelled turn 1, and "2", labelled turn 3. Skipped turns don't shift the index, which
  // `copyStory` needs as it stands.
  const cuts = app.model.rp.turns.flatMap(({ committedVariantId }, turn) =>
    committedVariantId ? [{ value: String(turn), label: `Through committed AI turn ${turn + 1}` }] : [],
  );
  // Without a committed turn the list is empty and the button is disabled, so no copy is started
  // without an end point. The chosen value arrives as text and is turned back into a number.
  openAppDialog(
    app,
    "Clone partially",
    html`
      ${fields([{ name: "cut", label: "Last canonical turn to copy", as: cuts }])}
      ${note(
        "Only selected committed alternatives up to this point are copied. Rejected facts and candidates are excluded.",
      )}
      ${dialogActions(submitButton("Create partial copy", "primary", { disabled: cuts.length === 0 }))}
    `,
    ({ cut }) => copyStory(app, Number(cut), app.model.texts.partlyCopied),
  );
};

const ACTIONS: Actions = {
  "reset-generation"(app) {
    const { model } = app;
    // The defaults are spread last, so they replace the generation settings, while the others keep
    // their values.
    askToReset(app, "Reset only generation preferences", () =>
      model.set("settings", { ...model.data.settings, ...GENERATION_DEFAULTS }),
    );
  },
  "reset-rp"(app) {
    const { model } = app;
    // Both sets of defaults go into one change of the settings. The background is a value of its
    // own in the model, so it has to be set separately.
    askToReset(app, "Reset RP presentation and generation preferences", () => {
      model.set("settings", { ...model.data.settings, ...GENERATION_DEFAULTS, ...PRESENTATION_DEFAULTS });
      model.set("background", "Off");
    });
  },
  "clone-full": (app) =>
    confirmFirst(
      app,
      "Clone this RP?",
      app.model.texts.copyQuestion,
      () => copyStory(app, null, app.model.texts.copied),
      submitButton("Create copy"),
    ),
  "clone-partial": clonePartial,
  async "refresh-rp"(app) {
    const { model } = app;
    // Begun before the wait and finished only after it, so a reload that fails never shows the
    // message that the RP was reloaded.
    const started = beginSlowAction(app);
    // Opening the RP again would drop changes that are kept here until they can be saved.
    await (model.isWaiting ? model.refresh() : model.open(model.activeId));
    started.finish(app.model.texts.reloaded);
  },
};

/**
 * Carries the actions for all the management screens. The title must be a string, hence the
 * fallback, while the subtitle may be missing.
 */
const hub: Tool = {
  route: "group/management",
  title: groupOf("management")?.name ?? "",
  subtitle: groupOf("management")?.subtitle,
  parent: "control",
  screen: hubScreen,
  actions: ACTIONS,
};

/**
 * The page comes from a module that is imported only on demand, so its code isn't loaded along
 * with the other management tools.
 */
const backups: Tool = {
  route: "ref/export",
  title: "Export & Backup",
  subtitle: "Download a private backup or restore one as a separate RP.",
  parent: "group/management",
  icon: "storage_data",
  screen: { module: lazyModule(async () => (await import("./backups")).storyBackups) },
};

/**
 * The hub is listed twice, under `group/management` and `management`. The second differs only in
 * route and subtitle and shares the screen and the actions, so a change to `hub` reaches both.
 */
export const MANAGEMENT: readonly Tool[] = [
  hub,
  { ...hub, route: "management", subtitle: "Manage, copy and back up your RP." },
  ...ACTION_SCREENS,
  storyHistory,
  backups,
];
