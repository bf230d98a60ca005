/*
 * Shows when the story takes place and lets the member correct it, with a second screen for the
 * history of time changes. Both open with the same card, built from the date and from model.phase,
 * and each links to the other. The form sends its values under the name "date"; nothing is stored
 * here.
 */
import "./story-time.css";
import { btn, empty, icon, link, note } from "../../conversation/ui-components";
import { html, type Markup } from "../../kit/html";
import { textOf } from "../../kit/read";
import type { RpChatApp } from "../app/app-types";
import type { StoryDate } from "../model/story-data";
import { type FormRows, fields, toolForm } from "./form-fields";

/**
 * The text "Unknown" is also what dateOf compares with, so changing that option means changing the
 * comparison too.
 */
const DATE: FormRows = [
  {
    name: "mode",
    label: "When does this story happen?",
    as: ["Unknown", "Before Current Story", "After Current Story", "Exact Story Date / Era"],
  },
  {
    name: "era",
    label: "Date, relative time or fictional era",
    extra: { placeholder: "e.g. Spring 1023, a few weeks later..." },
  },
  { name: "phase", label: "Time or phase · optional" },
];

const timeCard = (symbol: string, eyebrow: string, heading: string, text: string): Markup =>
  html`<section class="time-card">${icon(symbol)}<span class="eyebrow">${eyebrow}</span><h2>${heading}</h2><p>${text}</p></section>`;

/**
 * An "Unknown" mode wins even if an era is still filled in. Otherwise the era is preferred to the
 * mode: "After Current Story" with "a few weeks later" shows the latter, and without an era shows
 * the mode itself.
 */
const dateOf = ({ mode, era }: StoryDate, unknown: string): string =>
  mode === "Unknown" ? unknown : era || mode || "";

export function storyTimeScreen({ model }: RpChatApp): Markup {
  const { date } = model.data;
  const phase = model.phase();
  // The phase is spread after the date, so the form starts with the same phase as the card above
  // it, even if the date carries one of its own.
  return html`${timeCard("moon", "CURRENT STORY TIME", dateOf(date, "Date unknown"), phase || "Time unspecified")}${toolForm(
    "date",
    html`${fields(DATE, { ...date, phase })}${note("Unknown stays unknown. Manual corrections update story state without rewriting old messages. A flashback never silently resets the current story clock.")}`,
  )}${link("timeline", "Timeline History", "clock", "Established transitions, jumps and corrections")}`;
}

export function transitionsScreen({ model }: RpChatApp): Markup {
  const { date, timeline } = model.data;
  // Time changes are picked out of the derived facts by the "time:" prefix of their key. They have
  // a source to open, whereas the entries of data.timeline are shown with title and text only.
  const transitions = model.rp.derived.filter(({ key }) => textOf(key).startsWith("time:"));
  // Here the phase is the heading and the date the text, the reverse of the other screen. The
  // placeholder needs both lists to be empty: no transitions but one timeline entry already
  // suppresses it.
  return html`${timeCard("clock", "ESTABLISHED STORY TIME", model.phase() || "Unspecified", dateOf(date, "Date remains unknown"))}${transitions.map(
    ({ value, sourceVariantId }) =>
      html`<article class="tile record-card"><h3>${textOf(value)}</h3><p>Canonical transition · precision preserved</p>${btn(`source:${textOf(sourceVariantId)}`, "View source", "text-link")}</article>`,
  )}${timeline.map(({ title, text }) => html`<article class="tile record-card"><h3>${title}</h3><p>${text}</p></article>`)}${
    transitions.length + timeline.length === 0 && empty("No established transitions yet.")
  }${link("date", "Correct current story time", "clock")}`;
}
