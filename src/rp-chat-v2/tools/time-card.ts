import "./time-card.css";
import { html, type Markup } from "../../kit/html";
import { storyTimeIcon } from "../transcript/story-time-icon";

/** The story's current date and time, at the top of both screens about them. */
export const timeCard = (eyebrow: string, date: string, phase: string): Markup =>
  html`<section class="time-card">
    ${storyTimeIcon(phase)}
    <div><span class="eyebrow">${eyebrow}</span><h2>${date}</h2><p>${phase || "Time unspecified"}</p></div>
  </section>`;
