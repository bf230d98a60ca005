/*
 * Lists the whole cast with a portrait, a role and a word for each member's presence. The presence
 * comes from model.present and is turned into text through PRESENCE. The screen changes nothing
 * itself and links to the cast page for that.
 */
import "./people.css";
import { avatar, link, note } from "../../chat-ui/ui-components";
import { html, type Markup } from "../../kit/html";
import type { RpChatApp } from "../app/app-types";
import type { Tool } from "../app/tool";
import { portraitOf } from "../model/portraits";

function onSceneScreen({ model }: RpChatApp): Markup {
  const { cast } = model.data;
  return html`
    ${note("Presence follows accepted story evidence. Unknown whereabouts remain unknown.")}
    <ul class="people-list">
      ${cast.map(
        (member) =>
          html`<li class="tile person-row" data-key="${member.id}">
            ${avatar(member.name, portraitOf(model.data, member.id))}
            <span class="person-words"><strong>${member.name}</strong><small>${member.role}</small></span>
            <span class="presence">${PRESENCE.get(model.present(member)) ?? "Unknown"}</span>
          </li>`,
      )}
    </ul>
    ${link("cast", "Manage the full cast", "people")}
  `;
}

/**
 * There is no entry for undefined, so a member whose presence is not known falls through to
 * "Unknown" in the screen instead of being called "Off-screen". The screen function stands above
 * this constant but reads it when drawn, after the module has loaded.
 */
const PRESENCE = new Map<boolean | undefined, string>([
  [true, "Present"],
  [false, "Off-screen"],
]);

export const onScene: Tool = {
  route: "on-scene",
  title: "On Scene",
  subtitle: "See who is present and manage participation in the current scene.",
  parent: "group/story",
  icon: "on_scene",
  screen: onSceneScreen,
};
