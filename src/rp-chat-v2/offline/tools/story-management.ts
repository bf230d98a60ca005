/*
 * Builds the screen for managing the open story and switching to another one in this browser. The
 * model is handed in once and read at each drawing, so the title and the list of stories are
 * current. The buttons only name their actions, which are handled elsewhere.
 */
import { btn, link, note } from "../../../chat-ui/ui-components";
import { html, type Markup } from "../../../kit/html";
import type { Tool } from "../../app/tool";
import { groupOf } from "../../tools/groups";
import { buttonRow, withIcon } from "../../tools/screen-parts";
import { toolRows } from "../../tools/tool-rows";
import type { PreviewModel } from "../preview-model";

/** The screen for the open story and all others in this browser. */
export function storyManagement(model: PreviewModel): Tool[] {
  // This runs only when the screen is drawn. By then the constants declared further down, such as
  // stories and EXPORT_AND_HISTORY, have their values.
  const screen: Tool["screen"] = (app) =>
    html`
      <section class="card">
        <span class="eyebrow">THIS STORY</span>
        <h2>${model.data.title}</h2>
        <p>Changes affect only this local synthetic RP.</p>
      </section>
      <div class="nav-list">${link("scene", "Edit RP details", "scene")}</div>
      ${buttonRow(
        btn("clone-full", "Clone entire RP"),
        btn("clone-partial", "Clone partially"),
        btn("refresh-rp", "Refresh RP"),
        btn("reset-rp", "Reset RP settings", "plain"),
      )}
      ${toolRows(app, EXPORT_AND_HISTORY)}
      ${model.meta.size > 1 && stories()}
      ${btn("play", withIcon("play", "Play an existing scenario"), "primary")}
      ${note("Copies stay in this browser only. Nothing is sent to an account.")}
    `;

  // Used only when there are at least two stories, since a list with just the open one offers
  // nothing to switch to.
  const stories = (): Markup =>
    html`<section class="tool-section">
      <div class="section-heading"><h2>Local preview stories</h2></div>
      <div class="nav-list">
        ${[...model.meta].map(([id, { title }]) =>
          link(`open/${id}`, title, "book", id === model.activeId ? "Current story" : "Resume without a date prompt"),
        )}
      </div>
    </section>`;

  // If the group isn't found, the title is empty and the screen still works.
  const { name: title = "", subtitle } = groupOf("management") ?? {};
  const hub = { title, subtitle, parent: "control", screen };
  // Both routes lead to the same screen, so links to the tool and to its group both arrive here.
  return [
    { ...hub, route: "management" },
    { ...hub, route: "group/management" },
  ];
}

/** The links to the export and the history, which have screens of their own. */
const EXPORT_AND_HISTORY = (groupOf("management")?.links ?? []).filter(({ route }) =>
  ["ref/export", "ref/history"].includes(route),
);
