import "./control-centre.css";
import { btn, icon, link } from "../../conversation/ui-components";
import { html, type Markup } from "../../kit/html";
import { dialogActions } from "../app/app-dialog";
import type { RpChatApp } from "../app/app-types";
import { says } from "../app/says";
import type { Tool } from "../app/tool";
import { noSuchTool } from "../app/tool-screen";
import { GROUPS } from "../model/categories";
import { hero, isSearchedFor, searchBox } from "./pieces";

function controlScreen(app: RpChatApp): Markup {
  const ready = app.model.controller.state.derivationStatus === "ready";
  return html`${hero(
    "YOUR STORY, YOUR WAY",
    "Everything has its place.",
    html`A quieter space to shape the details.<br>Come back to the story whenever you’re ready.`,
  )}${link(
    "activity",
    "VESK & continuity",
    "spark",
    ready ? "Canonical state ready · view activity" : "Continuity update pending · inspect or retry",
  )}${searchBox(app, "Find an RP tool")}<div class="group-grid">${GROUPS.filter((group) =>
    isSearchedFor(app, [group.name, group.description, ...group.links.map(([, label]) => label)]),
  ).map(
    ({ id, name, icon: symbol, description }, place) =>
      html`<button type="button" class="tile group-card" data-route="group/${id}"><span class="group-number">0${place + 1}</span><span class="group-symbol">${icon(symbol)}</span><strong>${name}</strong><p>${description}</p><span class="text-link">Explore ${icon("arrow")}</span></button>`,
  )}</div>`;
}

function groupScreen(app: RpChatApp, id: string): Markup {
  const group = GROUPS.find((each) => each.id === id);
  if (!group) return noSuchTool();
  return html`<section class="hero-copy group-hero">${icon(group.icon)}<p>${group.description}</p></section><div class="nav-list">${group.links.map(
    ([route, label]) => link(route, label, app.tools.at(route)?.tool.icon ?? group.icon),
  )}</div>${id === "story" && btn("continue-scene", "Continue Scene", "primary")}`;
}

export const controlCentre: Tool = {
  route: "control",
  title: "RP Control Centre",
  parent: "chat",
  screen: controlScreen,
};

export const toolGroup: Tool = {
  route: "group/",
  title: (id) => GROUPS.find((group) => group.id === id)?.name ?? "",
  parent: "control",
  screen: groupScreen,
  actions: {
    "continue-scene": says(
      "Continue Scene",
      "This existing action’s exact service semantics still need backend-source review. In this offline preview, use the tested AI Continue flow; no separate service is invented.",
      dialogActions(btn("continue-ai", "Continue with local fixture", "primary")),
    ),
  },
};
