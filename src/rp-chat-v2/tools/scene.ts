import { btn, link } from "../../conversation/ui-components";
import { html, type Markup } from "../../kit/html";
import type { RpChatApp } from "../app/app-types";
import type { FormWriter, Tool } from "../app/tool";
import type { StoryState } from "../model/story-data";
import { artCard } from "./art-card";
import { type FormRows, fields, toolForm } from "./form-fields";
import { tools, withIcon } from "./pieces";

const NAMES: FormRows<keyof StoryState> = [
  [
    { name: "title", label: "RP title", extra: { required: true } },
    { name: "sceneTitle", label: "Scene title", extra: { required: true } },
  ],
  { name: "scenario", label: "Scenario & setup", as: "area" },
  { name: "location", label: "Current location" },
];
const THREADS: FormRows<keyof StoryState> = [
  { name: "threads", label: "Open scene threads · one per line", as: "area" },
];

function sceneScreen({ model }: RpChatApp): Markup {
  const { data } = model;
  const present = data.cast.filter((member) => model.present(member)).map(({ name }) => name);
  return html`${artCard(data.art, "Current scene", html`<span class="eyebrow">CURRENT SCENE</span>${data.location && html`<h2>${data.location}</h2>`}<p>${model.phase() || "Time unspecified"}</p>`)}${toolForm(
    "scene",
    html`${fields(NAMES, { ...data })}<div class="field"><span>Present cast</span>${link("on-scene", "Manage On Scene", "people", present.join(" · "))}</div>${fields(THREADS, { ...data })}`,
  )}${tools(
    btn("rebuild:scene", withIcon("refresh", "Autofill from canonical RP")),
    btn("web-research", withIcon("globe", "Fill empty static world canon")),
  )}`;
}

const writeScene: FormWriter = ({ model }, _values, changes) => {
  for (const field of ["title", "sceneTitle", "scenario", "location", "threads"] as const) {
    const { [field]: text } = changes;
    if (text !== undefined) model.set(field, text);
  }
};

export const scene: Tool = {
  route: "scene",
  title: "Scenario & Current Scene",
  subtitle: "View and manage your scenario and current scene.",
  parent: "group/story",
  screen: sceneScreen,
  forms: { scene: writeScene },
};
