import "./time-card.css";
import { icon } from "../../conversation/ui-components";
import { html, type Markup } from "../../kit/html";
import type { StoryDate } from "../model/story-data";

/** When the story plays, as the two screens about it begin. */
export const timeCard = (symbol: string, eyebrow: string, heading: string, text: string): Markup =>
  html`<section class="time-card">${icon(symbol)}<span class="eyebrow">${eyebrow}</span><h2>${heading}</h2><p>${text}</p></section>`;

export const dateOf = ({ mode, era }: StoryDate, unknown: string): string =>
  mode === "Unknown" ? unknown : era || mode || "";
