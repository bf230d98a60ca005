/*
 * Shows the knowledge and theories of the story as cards, with a search box above them and a
 * button that adds an entry.
 */
import { btn, note } from "../../conversation/ui-components";
import { html, type Markup } from "../../kit/html";
import type { RpChatApp } from "../app/app-types";
import type { Tool } from "../app/tool";
import { entryCards } from "./entry-cards";
import { searchBox, tools, withIcon } from "./pieces";

/**
 * The word `knowledge` in the button's action and in `entryCards` names the same kind of entry, so
 * the two have to change together.
 */
const knowledgeScreen = (app: RpChatApp): Markup =>
  html`${searchBox(app, "Search knowledge and theories")}${tools(
    btn("add-entry:knowledge", withIcon("plus", "Add knowledge entry"), "primary"),
  )}${entryCards(app, app.model.data.knowledge, "knowledge")}${note(
    "A theory, suspicion or character belief never silently becomes a factual memory. Reader insight does not change who knows a secret.",
  )}`;

export const knowledge: Tool = {
  route: "knowledge",
  title: "Knowledge & Theories",
  parent: "group/vesk",
  icon: "knowledge_theories",
  screen: knowledgeScreen,
};
