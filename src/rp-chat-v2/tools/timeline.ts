import "./timeline.css";
import { empty, icon } from "../../chat-ui/ui-components";
import { html, type Markup, type MarkupValue } from "../../kit/html";
import type { RpChatApp } from "../app/app-types";
import type { Tool } from "../app/tool";
import type { RpTimelineEvent } from "../model/story-data";
import { formatStoryDate } from "../model/story-day";
import { whenOf } from "../model/timeline";
import { storyTimeIcon } from "../transcript/story-time-icon";
import { timeCard } from "./time-card";
import { eventRoute, transitionsIn } from "./timeline-records";

function listScreen({ model }: RpChatApp): Markup {
  const { date, timeline } = model.data;
  const transitions = transitionsIn(model.rp.derived);
  const phase = model.phase();
  return html`
    ${timeCard("ESTABLISHED STORY TIME", formatStoryDate(date) || "Date remains unknown", phase)}
    <ol class="event-list">
      ${transitions.map((each) =>
        card({
          id: each.id,
          title: each.phase,
          phase: each.phase,
          text: "Canonical transition · precision preserved",
          when: each.phase,
        }),
      )}
      ${timeline.map((event) => card({ ...event, when: whenOf(event) || "Date unspecified" }))}
    </ol>
    ${transitions.length + timeline.length === 0 && empty("No timeline events yet.", addButton("btn"))}
    ${transitions.length + timeline.length > 0 && addButton("btn")}
  `;
}

const addButton = (className: string, words: MarkupValue = html`${icon("plus")} Add timeline event`): Markup =>
  html`<button type="button" class="${className}" data-route="timeline/new" aria-label="Add timeline event">
    ${words}
  </button>`;

interface Card extends Pick<RpTimelineEvent, "id" | "title" | "text" | "phase" | "important"> {
  when: string;
}

/** A tap anywhere on the card counts as one on the button at its end. */
const card = ({ id, title, text, phase, important, when }: Card): Markup =>
  html`<li class="${important ? "tile event-card important" : "tile event-card"}" data-key="${id}">
    ${storyTimeIcon(phase || title)}
    <div><h3>${title}</h3>${text && text !== title && html`<p>${text}</p>`}<small>${when}</small></div>
    <button type="button" class="btn icon-button" data-route="${eventRoute(id)}" aria-label="Details for ${title}">
      ${icon("dots")}
    </button>
  </li>`;

export const timeline: Tool = {
  route: "timeline",
  title: "Timeline & Events",
  subtitle: "Explore the established events of your story.",
  parent: "group/vesk",
  icon: "timeline_events",
  headControl: () => addButton("btn icon-button", icon("plus")),
  screen: listScreen,
};
