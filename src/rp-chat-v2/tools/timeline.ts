import "../editors/records.css";
import { btn, empty, link } from "../../conversation/ui-components";
import { html, type Markup } from "../../kit/html";
import { textOf } from "../../kit/read";
import type { RpChatApp } from "../app/app-types";
import type { Tool } from "../app/tool";
import { dateOf, timeCard } from "./time-card";

function timelineScreen({ model }: RpChatApp): Markup {
  const { date, timeline } = model.data;
  const transitions = model.rp.derived.filter(({ key }) => textOf(key).startsWith("time:"));
  return html`${timeCard("clock", "ESTABLISHED STORY TIME", model.phase() || "Unspecified", dateOf(date, "Date remains unknown"))}${transitions.map(
    ({ value, sourceVariantId }) =>
      html`<article class="tile record-card"><h3>${textOf(value)}</h3><p>Canonical transition · precision preserved</p>${btn(`source:${textOf(sourceVariantId)}`, "View source", "text-link")}</article>`,
  )}${timeline.map(({ title, text }) => html`<article class="tile record-card"><h3>${title}</h3><p>${text}</p></article>`)}${
    transitions.length + timeline.length === 0 && empty("No established transitions yet.")
  }${link("date", "Correct current story time", "clock")}`;
}

export const timeline: Tool = {
  route: "timeline",
  title: "Timeline & Events",
  subtitle: "Explore the established events of your story.",
  parent: "group/vesk",
  icon: "clock",
  screen: timelineScreen,
};
