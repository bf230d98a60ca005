import "./time-card.css";
import { html, type Markup } from "../../kit/html";
import type { StoryDate } from "../model/story-data";
import { dayInWords } from "../model/story-day";
import { storyTimeIcon } from "../transcript/story-time-icon";

/** When the story plays, as the two screens about it begin. */
export const timeCard = (phase: string, eyebrow: string, heading: string, text: string): Markup =>
  html`<section class="time-card">${storyTimeIcon(phase)}<div><span class="eyebrow">${eyebrow}</span><h2>${heading}</h2><p>${text}</p></div></section>`;

export const dateOf = ({ mode, era }: StoryDate, unknown: string): string =>
  mode === "Unknown" ? unknown : dayInWords(era) || mode || "";
