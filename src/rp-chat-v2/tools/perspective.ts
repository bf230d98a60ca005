/*
 * Draws the screen where a member picks the narrative focus and the grammatical person, and saves
 * both with one form. The focus cards come from `povHelp` and the grammar choices from `GRAMMAR`,
 * and both show what the story's settings hold now. Submitting the form hands it to
 * `writeSettings`.
 */
import { note, povHelp } from "../../chat-ui/ui-components";
import { html, type Markup } from "../../kit/html";
import type { RpChatApp } from "../app/app-types";
import { fields, toolForm } from "../app/form-fields";
import type { Tool } from "../app/tool";
import { choiceCard } from "./choice-card";
import { isSamePov, type SettingRows, writeSettings } from "./settings";

const GRAMMAR: SettingRows = [
  { name: "grammar", label: "Narration grammar", as: ["First person", "Second person", "Third person"] },
];

function perspectiveScreen({ model }: RpChatApp): Markup {
  const { settings } = model.data;
  const choices = Object.entries(povHelp).map(([pov, help]) =>
    choiceCard("pov", pov, isSamePov(pov, settings.pov), pov, help),
  );
  return html`
    ${note(
      "Narrative focus and grammatical person are independent. Your persona’s actions, words, thoughts and choices are always yours.",
    )}
    ${toolForm(
      "pov",
      html`
        <fieldset class="choice-cards"><legend class="visually-hidden">Narrative focus</legend>${choices}</fieldset>
        ${fields(GRAMMAR, settings)}
      `,
      "Save perspective",
    )}
  `;
}

/**
 * The key under `forms` has to be the name that the screen gives to `toolForm`, because that name
 * ties the submitted form to its handler.
 */
export const perspective: Tool = {
  route: "pov",
  title: "POV & Narration",
  subtitle: "Choose how your story is told.",
  parent: "group/pov",
  screen: perspectiveScreen,
  forms: { pov: writeSettings },
};
