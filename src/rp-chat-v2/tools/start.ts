/*
 * Begins a story from its scenario. A local story gets a preview with a Play button, any other a
 * link to the Library. Play runs `startOnDate`, which asks in a dialog when the story begins, then
 * has the model start it and leads to the chat.
 */
import { btn, empty, note, submitButton } from "../../chat-ui/ui-components";
import { pageAddress } from "../../kit/address";
import { html, type Markup } from "../../kit/html";
import { closeDialog, dialogActions, openAppDialog } from "../app/app-dialog";
import type { RpChatApp } from "../app/app-types";
import { fields } from "../app/form-fields";
import type { Action, Tool } from "../app/tool";
import { artCard } from "./art-card";
import { choiceCard } from "./choice-card";
import { withIcon } from "./screen-parts";

const startScreen = ({ model }: RpChatApp): Markup =>
  model.isLocal
    ? previewScenario()
    : empty(
        "To start a new story, choose a scenario. This one stays unchanged.",
        html`<a class="btn primary" href="${pageAddress("library")}">Open the Library</a>`,
      );

const previewScenario = (): Markup =>
  html`
    ${artCard(
      "assets/glasshouse.svg",
      "The conservatory at dusk",
      html`
        <span class="eyebrow">EXISTING SCENARIO</span>
        <h2>The Glasshouse Accord</h2>
        <p>A letter. A quiet sanctuary.<br>A story waiting for your first words.</p>
        ${btn("start-date", withIcon("play", "Play"), "primary")}
      `,
    )}
    ${note(
      "This is only the RP start entry point, not a redesigned Library or scenario creator. Existing stories reopen directly.",
    )}
  `;

/**
 * Serves as the value of the preselected card and as the fallback if the form has no `dateMode`,
 * so both mean the same to the checks in `startOnDate`.
 */
const UNKNOWN = "Unknown";

const startOnDate: Action = (app) => {
  openAppDialog(
    app,
    "When does your story begin?",
    html`
      <div class="choice-cards">
        ${choiceCard("dateMode", UNKNOWN, true, "Unknown / unspecified", "Let the story establish its time.")}
        ${choiceCard(
          "dateMode",
          "Exact Story Date / Era",
          false,
          "Choose a starting date",
          "Optional. No device-date default.",
        )}
      </div>
      ${fields([{ name: "date", label: "Starting story date", as: "date" }])}
      ${dialogActions(submitButton(withIcon("play", "Start Story")))}
    `,
    async ({ dateMode: mode = UNKNOWN, date = "" }) => {
      // Choosing a date and leaving the field empty ends here with an error, before the story is
      // started or the dialog closed.
      if (mode !== UNKNOWN && !date) throw new Error("Choose a date or select Unknown.");
      // A date that was typed before going back to "Unknown" is dropped: mode "Unknown" with
      // "2024-05-01" gives an empty era. The start is awaited, so if it fails, the dialog isn't
      // closed here and the chat isn't opened.
      await app.model.start({ mode, era: mode === UNKNOWN ? "" : date });
      closeDialog(app);
      app.navigate("chat");
    },
  );
};

export const start: Tool = {
  route: "start",
  title: "Start a story",
  parent: "chat",
  screen: startScreen,
  actions: { "start-date": startOnDate },
};
