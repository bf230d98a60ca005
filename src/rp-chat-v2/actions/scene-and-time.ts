/*
 * Answers the actions around a story's scene and starting date. Some only show a fixed text,
 * through `says`. `set-scene` makes a past scene's place the current location, and `start-date`
 * asks for a date or none, starts the story with it and goes to the chat.
 */
import { btn, submitButton } from "../../conversation/ui-components";
import { html } from "../../kit/html";
import { closeDialog, dialogActions, doneButton, openAppDialog } from "../app/app-dialog";
import type { Action, Actions } from "../app/app-types";
import { fields } from "../screens/form-fields";
import { withIcon } from "../screens/pieces";
import { choiceCard } from "../screens/replies";
import { pastSceneId } from "../screens/scene";
import { changeAndSave } from "./change-and-save";
import { wholeId } from "./whole-id";

/**
 * The first call fixes the texts when the table is built; the action it returns opens the dialog
 * on each press. Without a `button` the dialog can only be closed.
 */
const says =
  (title: string, text: string, button = doneButton()): Action =>
  (app) =>
    openAppDialog(app, title, html`<p>${text}</p>${button}`);

/**
 * Serves as the card's value, the fallback and the comparison, which have to agree.
 */
const UNKNOWN = "Unknown";

/** Where and when the story plays. */
export const SCENE_ACTIONS: Actions = {
  "detect-dates": says(
    "Detect story dates",
    "The canonical synthetic transcript has a known time phase but no absolute calendar date. No date was invented.",
  ),
  holidays: says(
    "Holiday refresh · mock only",
    "No verified holiday region or calendar service is connected. No holidays were added. The real holiday workflow requires isolated backend integration.",
  ),
  "continue-scene": says(
    "Continue Scene",
    "This existing action’s exact service semantics still need backend-source review. In this offline preview, use the tested AI Continue flow; no separate service is invented.",
    dialogActions(btn("continue-ai", "Continue with local fixture", "primary")),
  ),

  "set-scene"(app, args) {
    const { model } = app;
    // The id depends on the scene's place as well, so the search has to run over the full list in
    // its own order.
    const scene = model.data.scenes.find((each, place) => pastSceneId(each, place) === wholeId(args));
    // A scene that can't be found changes and saves nothing.
    if (!scene) return;
    return changeAndSave(app, () => model.set("location", scene.name), "Current location corrected manually");
  },

  "start-date"(app) {
    openAppDialog(
      app,
      "When does your story begin?",
      html`<div class="choice-cards">${choiceCard("dateMode", UNKNOWN, true, "Unknown / unspecified", "Let the story establish its time.")}${choiceCard(
        "dateMode",
        "Exact Story Date / Era",
        false,
        "Choose a starting date",
        "Optional. No device-date default.",
      )}</div>${fields([{ name: "date", label: "Starting story date", as: "date" }])}${dialogActions(
        submitButton(withIcon("play", "Start Story")),
      )}`,
      async ({ dateMode: mode = UNKNOWN, date = "" }) => {
        // Thrown before the story starts, so the dialog stays open for another try.
        if (mode !== UNKNOWN && !date) throw new Error("Choose a date or select Unknown.");
        // A date filled in before going back to Unknown is dropped: the era is then empty.
        await app.model.start({ mode, era: mode === UNKNOWN ? "" : date });
        // Comes after the wait, so a failed start leaves the dialog and its fields in place.
        closeDialog(app);
        app.navigate("chat");
      },
    );
  },
};
