/*
 * Draws the overview of the tool groups and the page of a single group. A card on the first leads
 * to the route `group/` with the group's id, and the second looks up that id in the same `GROUPS`.
 */
import "./control-centre.css";
import { btn, icon, link } from "../../conversation/ui-components";
import { html, type Markup } from "../../kit/html";
import type { RpChatApp } from "../app/app-types";
import { GROUPS } from "../model/categories";
import { hero, isSearchedFor, noSuchTool, searchBox } from "./pieces";

/**
 * Any derivation status other than "ready" counts as pending. The cards are numbered after the
 * search has filtered them, so two matches are always 01 and 02, wherever they stand in `GROUPS`.
 */
export function controlScreen(app: RpChatApp): Markup {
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
    isSearchedFor(app, group),
  ).map(
    ({ id, name, icon: symbol, description }, place) =>
      html`<button type="button" class="tile group-card" data-route="group/${id}"><span class="group-number">0${place + 1}</span><span class="group-symbol">${icon(symbol)}</span><strong>${name}</strong><p>${description}</p><span class="text-link">Explore ${icon("arrow")}</span></button>`,
  )}</div>`;
}

/**
 * Icons by route. A link whose route is missing here gets the icon of its group.
 */
const ICONS = new Map([
  ["models", "spark"],
  ["context", "book"],
  ["date", "clock"],
  ["relationships", "heart"],
  ["pictures", "image"],
  ["bible", "book"],
  ["timeline", "clock"],
]);

/**
 * An id that matches no group gives the `noSuchTool()` screen. Only the group "story" ends with
 * the button that continues the scene.
 */
export function groupScreen(_app: RpChatApp, id: string): Markup {
  const group = GROUPS.find((each) => each.id === id);
  if (!group) return noSuchTool();
  return html`<section class="hero-copy group-hero">${icon(group.icon)}<p>${group.description}</p></section><div class="nav-list">${group.links.map(
    ([route, label]) => link(route, label, ICONS.get(route) ?? group.icon),
  )}</div>${id === "story" && btn("continue-scene", "Continue Scene", "primary")}`;
}
