/*
 * Offers the settings for perspective and grammatical person, plus a page of example wording that
 * changes nothing. The cards carry actions such as "set-pov:My POV", and choose turns them into a
 * change of one setting inside changeAndSave. The screens read the settings from the model
 * whenever they are drawn and keep no copy. The person screen also uses app.state.filter to
 * remember which of two samples it shows.
 */
import "./narration.css";
import { btn, icon, note } from "../../chat-ui/ui-components";
import { assetAddress } from "../../kit/address";
import { html, type Markup } from "../../kit/html";
import type { RpChatApp } from "../app/app-types";
import { changeAndSave } from "../app/change-and-save";
import type { Action, Tool } from "../app/tool";
import { wholeId } from "../app/whole-id";
import type { RpSettings } from "../model/story-data";
import { choiceCard } from "./choice-card";
import { combinedExample, EXAMPLES, examplesFor } from "./narration-examples";
import { closingWords } from "./screen-parts";
import { isSamePov } from "./settings";

/** The settings for the story's perspective and its grammatical person. A choice is saved at once. */

const PERSPECTIVES = [
  {
    pov: "Other Side",
    title: "Other Side",
    text: "Follow AI characters, even when they are away from your persona. See the story from different perspectives across the world.",
    picture: "castle-header.webp",
  },
  {
    pov: "My POV",
    title: "My POV",
    text: "Follow your persona’s location and experiences without controlling your actions or thoughts.",
    picture: "moonlit-hall-background.png",
  },
  {
    pov: "Mixed POV",
    title: "Mixed",
    text: "Follow your persona and show private perspectives of AI characters physically present in the same scene.",
    picture: "royal-banquet.webp",
  },
];

const choose =
  (setting: keyof RpSettings): Action =>
  (app, args) =>
    changeAndSave(app, ({ settings }) => {
      // The key is computed because one function serves both settings: choose("pov") with "My POV"
      // assigns { pov: "My POV" } and leaves the other settings alone.
      Object.assign(settings, { [setting]: wholeId(args) });
    });

/**
 * The pov of an entry is what gets stored and compared, and the title is just what the card shows:
 * the card titled "Mixed" saves "Mixed POV". combinedExample tests for that stored value, so
 * changing it here means changing it there too.
 */
const perspectiveScreen = ({ model }: RpChatApp): Markup =>
  html`
    <fieldset class="choice-cards perspectives">
      <legend class="visually-hidden">Story Perspective</legend>
      ${PERSPECTIVES.map(({ pov, title, text, picture }) =>
        choiceCard("pov", pov, isSamePov(pov, model.data.settings.pov), title, text, {
          action: `set-pov:${pov}`,
          picture: assetAddress(picture),
        }),
      )}
    </fieldset>
    ${note(
      "The AI will always respect your agency. Your actions, dialogue, thoughts and decisions are never controlled or invented.",
    )}
    ${closingWords("Your story. Your way.")}
  `;

function personScreen(app: RpChatApp): Markup {
  const { pov, grammar } = app.model.data.settings;
  // The filter serves as a switch between two samples. "second" picks index 1, and any other
  // value, such as one set by another screen, picks index 0. The refresh button below always
  // offers the opposite value, while the Combined Example keeps to the second sample either way.
  const sample = examplesFor(grammar)?.samples[app.state.filter === "second" ? 1 : 0];
  return html`
    <fieldset class="choice-cards">
      <legend class="visually-hidden">Narration Person</legend>
      ${EXAMPLES.map(({ person, example }) =>
        choiceCard("grammar", person, person === grammar, person, `“${example}”`, { action: `set-grammar:${person}` }),
      )}
    </fieldset>
    <section class="card narration-preview">
      <h2>${icon("book")}Preview</h2>
      ${btn(app.state.filter === "second" ? "filter:first" : "filter:second", icon("refresh"), "icon-button", {
        "aria-label": "Show another narration example",
        "data-key": "another",
      })}
      <p aria-live="polite">${sample}</p>
    </section>
    <section class="card narration-preview">
      <h2>${icon("eye")}Combined Example</h2>
      <p><span class="pill">${pov}</span> + <span class="pill">${grammar}</span></p>
      <p>${combinedExample(pov, grammar)}</p>
    </section>
    ${note(
      "Illustrative examples only. Your persona’s actions and words remain yours; these examples do not change the story.",
    )}
    ${closingWords("Your story. Your way.")}
  `;
}

function examplesScreen({ model }: RpChatApp): Markup {
  // Shows the short example sentence of the chosen person, not the longer samples of the person
  // screen. A grammar that matches no entry still gets a sentence, through the fallback in
  // examplesFor.
  const { pov, grammar } = model.data.settings;
  return html`
    <p class="muted">${pov} · ${grammar}</p>
    <section class="card"><h2>Narration preview</h2><p>${examplesFor(grammar)?.example}</p></section>
    ${note(
      "Illustrative wording only. Changing perspective or narration person does not generate a reply or rewrite existing messages.",
    )}
    ${closingWords("Your story. Your way.")}
  `;
}

/**
 * The keys under actions must match the part before the colon in the card actions above, and the
 * argument of choose names the setting that is written. The examples page has no actions, since
 * nothing on it can be chosen.
 */
export const NARRATION: readonly Tool[] = [
  {
    route: "ref/perspective",
    title: "Story Perspective",
    subtitle: "Choose whose perspective the story follows.",
    parent: "group/pov",
    icon: "preview_eye",
    screen: perspectiveScreen,
    actions: { "set-pov": choose("pov") },
  },
  {
    route: "ref/person",
    title: "Narration Person",
    subtitle: "Choose the grammatical person for narration.",
    parent: "group/pov",
    icon: "pov_narration",
    screen: personScreen,
    actions: { "set-grammar": choose("grammar") },
  },
  { route: "ref/examples", title: "Preview & Examples", parent: "group/pov", screen: examplesScreen },
];
