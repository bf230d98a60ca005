/*
 * Holds the screens that steer how replies are told: perspective, generation, sampling, scene
 * flow, and the context behind them. Field tables describe the inputs, fields fills them from the
 * story's settings, and toolForm wraps them under a form name such as "pov" or "ai". The screens
 * only return markup, so saving depends on whoever handles those form names. The models screen is
 * just an empty section with a fixed id for another panel to fill.
 */
import "./replies.css";
import { btn, link, note, povHelp } from "../../conversation/ui-components";
import { attributes, html, type Markup } from "../../kit/html";
import type { RpChatApp } from "../app/app-types";
import { type FormRows, fields, toolForm } from "./form-fields";

/** How replies are told and written. */

const GRAMMAR: FormRows = [
  { name: "grammar", label: "Narration grammar", as: ["First person", "Second person", "Third person"] },
];
/**
 * The inner array keeps length and creativity together as one row, while variety stands alone. The
 * option texts are also the values compared with the settings, so rewording one leaves stories
 * saved with the old text without a match.
 */
const WRITING: FormRows = [
  [
    { name: "length", label: "Response length", as: ["Dynamic", "Short", "Medium", "Long", "Very Long"] },
    { name: "creativity", label: "Creativity", as: ["Grounded", "Balanced", "Expressive", "Wild"] },
  ],
  { name: "variety", label: "Writing Variety", as: ["Focused", "Balanced", "Varied"] },
];
/**
 * Both fields are required and have their own range: temperature goes from 0 to 2, Top P from 0.1
 * to 1, so Top P has no zero. As limits of a number input, the step of 0.1 admits 0.7 but not
 * 0.75.
 */
const SAMPLING: FormRows = [
  { name: "temperature", label: "Temperature", as: "number", extra: { min: 0, max: 2, step: 0.1, required: true } },
  { name: "topP", label: "Top P", as: "number", extra: { min: 0.1, max: 1, step: 0.1, required: true } },
];
/**
 * A single option leaves nothing to choose, which is why flowScreen passes no settings to fields.
 */
const FLOW: FormRows = [{ name: "flow", label: "Scene Flow", as: ["Automatic"] }];

/** One of several answers, with what it means. */
export const choiceCard = (name: string, value: string, chosen: boolean, title: string, text: string): Markup =>
  html`<label class="tile choice-card"><input ${attributes({ type: "radio", name, value, checked: chosen })}><span><strong>${title}</strong><small>${text}</small></span></label>`;

export function perspectiveScreen({ model }: RpChatApp): Markup {
  const { settings } = model.data;
  // The keys of povHelp serve as value, title and comparison with settings.pov, and their order is
  // the order of the cards. A saved pov that is not among the keys leaves every radio unchecked.
  const choices = Object.entries(povHelp).map(([pov, help]) => choiceCard("pov", pov, pov === settings.pov, pov, help));
  return html`${note(
    "Narrative focus and grammatical person are independent. Your persona’s actions, words, thoughts and choices are always yours.",
  )}${toolForm("pov", html`<fieldset class="choice-cards"><legend class="visually-hidden">Narrative focus</legend>${choices}</fieldset>${fields(GRAMMAR, settings)}`, "Save perspective")}`;
}

/**
 * The links and the reset button stand outside the form, after it, apart from the models link,
 * which is inside. Reset is an action of its own and does not go through the "ai" form.
 */
export const generationScreen = ({ model }: RpChatApp): Markup =>
  html`${toolForm(
    "ai",
    html`<div class="nav-list">${link("models", "Available Models", "spark", "Account-controlled model routing")}</div>${fields(WRITING, model.data.settings)}${note(
      "Dynamic adapts the reply length to the moment. Your saved response length and generation settings are sent with future replies.",
    )}`,
  )}<div class="nav-list">${link("context", "Active Context", "book")}${link("advanced", "Advanced Generation Settings", "sliders")}</div>${btn("reset-generation", "Reset generation settings", "plain")}`;

export const samplingScreen = ({ model }: RpChatApp): Markup =>
  toolForm(
    "advanced",
    html`${fields(SAMPLING, model.data.settings)}${note("The server validates sampling settings and applies the allowed limits for your account.")}`,
  );

export const flowScreen = (): Markup =>
  toolForm(
    "flow",
    html`${fields(FLOW)}${note(
      "Automatic lets relevant AI characters participate naturally in one flowing reply, then returns control to you. Only the source-audited Automatic option is exposed here.",
    )}`,
  );

export function contextScreen({ model }: RpChatApp): Markup {
  // A turn counts once it has a committedVariantId: of three turns with two such ids, the screen
  // reports 2. Turns that hold only alternatives are left out, in line with the sentence below.
  const committed = model.rp.turns.filter(({ committedVariantId }) => committedVariantId).length;
  return html`<section class="card"><span class="eyebrow">LOCAL FIXTURE CONTEXT</span><h2>Only the chosen story.</h2><p>The canonical sequence includes ${committed} committed AI turns. Preview alternatives are not canon.</p></section><div class="nav-list">${link("bible", "World canon", "book")}${link("memories", "Remembered events", "clock")}${link("scene", "Current scene", "scene")}</div>`;
}

/** Filled by the founder's model panel. */
export const modelsScreen = (): Markup => html`<section id="founder-model-settings"></section>`;
