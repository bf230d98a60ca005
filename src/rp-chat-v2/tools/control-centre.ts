/*
 * Draws the start screen of the tools and the screen of each group. Both read GROUPS or groupOf,
 * so a group's name, links and words are kept in one place.
 */
import { link } from "../../chat-ui/ui-components";
import { html, type Markup } from "../../kit/html";
import type { RpChatApp } from "../app/app-types";
import type { Tool } from "../app/tool";
import { noSuchTool } from "../app/tool-screen";
import { GROUPS, groupOf } from "./groups";
import { closingWords } from "./screen-parts";
import { storyBanner } from "./story-banner";
import { toolRows } from "./tool-rows";

/** The start of the Control Centre: the current scene, the persona, and the groups of tools. */
function controlScreen(app: RpChatApp): Markup {
  const { sceneTitle, title, persona } = app.model.data;
  // The scene's title falls back to the story's while it is empty. A group without a caption gets
  // no link here, but its own route still opens it.
  return html`
    ${storyBanner(app, "scene", sceneTitle || title, html`Playing as <bdi>${persona.name}</bdi>`)}
    <div class="nav-list">
      ${GROUPS.flatMap(({ id, name, icon, caption }) => (caption ? [link(`group/${id}`, name, icon, caption)] : []))}
    </div>
    ${closingWords("Same story.", "More control.", "Your way.")}
  `;
}

function groupScreen(app: RpChatApp, id: string): Markup {
  const group = groupOf(id);
  return group ? html`${toolRows(app, group.links)}${group.closing && closingWords(...group.closing)}` : noSuchTool();
}

export const controlCentre: Tool = {
  route: "control",
  title: "RP Control Centre",
  subtitle: "Manage your story, characters and AI",
  parent: "chat",
  screen: controlScreen,
};

/**
 * The route ends in a slash, and what follows it is the group's id: `group/ai` asks for “ai”.
 * Title and subtitle are also asked for unknown ids, so they fall back to an empty text while the
 * screen shows noSuchTool.
 */
export const toolGroup: Tool = {
  route: "group/",
  title: (id) => groupOf(id)?.name ?? "",
  subtitle: (id) => groupOf(id)?.subtitle ?? "",
  parent: "control",
  screen: groupScreen,
};
