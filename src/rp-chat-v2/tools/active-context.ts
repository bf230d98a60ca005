/*
 * Describes what the next reply can draw on and links to canon, memories and the current scene.
 * The screen and its place in the menus are joined in one Tool object, which is all that leaves
 * the module.
 */
import { link } from "../../chat-ui/ui-components";
import { html, type Markup } from "../../kit/html";
import { pluralize } from "../../kit/pluralize";
import type { RpChatApp } from "../app/app-types";
import type { Tool } from "../app/tool";

function contextScreen({ model }: RpChatApp): Markup {
  // Turns without a committed variant do not count, so a story whose replies are all still
  // undecided gives 0.
  const committed = model.rp.turns.filter(({ committedVariantId }) => committedVariantId).length;
  // The local wording prints the number even when it is 0. The other one switches at 0 to "It has
  // only just started.", and otherwise lets pluralize choose between "reply" and "replies".
  const about = model.isLocal
    ? html`
      <span class="eyebrow">LOCAL FIXTURE CONTEXT</span>
      <h2>Only the chosen story.</h2>
      <p>The canonical sequence includes ${committed} committed AI turns. Preview alternatives are not canon.</p>
    `
    : html`
      <h2>Only this story.</h2>
      <p>
        ${
          committed > 0
            ? `The next reply builds on ${pluralize(committed, "reply", "replies")} that you’ve continued from.`
            : "It has only just started."
        } Replies you didn’t choose aren’t used.
      </p>
    `;
  return html`
    <section class="card">${about}</section>
    <div class="nav-list">
      ${link("bible", "World canon", "book")}
      ${link("memories", "Remembered events", "clock")}
      ${link("scene", "Current scene", "scene")}
    </div>
  `;
}

export const activeContext: Tool = {
  route: "context",
  title: "Active Context",
  subtitle: "View the context and memory available for this story.",
  parent: "group/ai",
  icon: "memory_engine",
  screen: contextScreen,
};
