/*
 * Lists the story's named checkpoints and copies the RP up to one of them. `turnOf` finds where
 * such a copy would end; the screen uses it to disable the button of a checkpoint that has lost
 * its turn, and the action asks it again before copying.
 */
import { btn, link, submitButton } from "../../chat-ui/ui-components";
import { html, type Markup } from "../../kit/html";
import { confirmFirst } from "../app/app-dialog";
import type { RpChatApp } from "../app/app-types";
import type { Tool } from "../app/tool";
import { wholeId } from "../app/whole-id";
import type { RpCheckpoint } from "../model/story-data";
import { copyStory } from "./copy-story";

/**
 * The last turn in a copy made at this checkpoint, or -1 if there is none. That is the turn of the checkpoint, or the
 * one before it if the member has replaced the reply that the checkpoint names.
 */
function turnOf({ model }: RpChatApp, { turnId, variantId }: RpCheckpoint): number {
  // A turn that is no longer there gives -1, which makes `turn` undefined and ends in the -1
  // below.
  const at = model.rp.turns.findIndex(({ id }) => id === turnId);
  const turn = model.rp.turns[at];
  if (!turn || !variantId) return -1;
  // The committed reply counts before the displayed one. If the checkpoint names reply "a" at
  // index 4 but "b" is committed there, the copy ends at 3. At index 0 the same case gives -1, so
  // there is nothing to copy.
  return (turn.committedVariantId ?? turn.displayedVariantId) === variantId ? at : at - 1;
}

function historyScreen(app: RpChatApp): Markup {
  const { checkpoints } = app.model.data;
  return html`
    <div class="nav-list">
      ${link("scenes", "Open scene history", "scene")}
      ${link("timeline", "Timeline & Events", "clock")}
    </div>
    ${checkpoints.map((checkpoint) => {
      const isGone = turnOf(app, checkpoint) < 0;
      return html`<article class="tile record-card reference-summary" data-key="${checkpoint.id}">
        <h3>${checkpoint.title}</h3>
        <p>${checkpoint.note || "Named story checkpoint"}</p>
        ${isGone && html`<p class="muted">This checkpoint’s canonical turn is no longer available.</p>`}
        ${btn(`copy-checkpoint:${checkpoint.id}`, "Copy RP through this checkpoint", "secondary", { disabled: isGone })}
      </article>`;
    })}
    ${
      checkpoints.length === 0 &&
      html`<p class="note reference-note">No named checkpoints yet. Add one from Scene Manager → Scene History.</p>`
    }
    <div class="nav-list">${link("ref/export", "Export or restore a backup", "folder")}</div>
  `;
}

export const storyHistory: Tool = {
  route: "ref/history",
  title: "Manage History",
  subtitle: "Browse saved history and create an independent copy at a checkpoint.",
  parent: "group/management",
  icon: "activity_history",
  screen: historyScreen,
  actions: {
    "copy-checkpoint"(app, args) {
      // The button's action carries the checkpoint's id after the colon. If that checkpoint has
      // been removed since the screen was drawn, nothing happens.
      const checkpoint = app.model.data.checkpoints.find(({ id }) => id === wholeId(args));
      if (!checkpoint) return;
      confirmFirst(
        app,
        "Create a checkpoint copy?",
        "The current RP stays intact. A separate RP will contain committed turns through this checkpoint; independent manual corrections remain protected.",
        async () => {
          // Worked out again on confirming, because the turns may have changed while the dialog
          // was open.
          const turn = turnOf(app, checkpoint);
          if (turn < 0) throw new Error("This checkpoint’s canonical turn is no longer available.");
          // Remembered before copying, so that a change of the active RP can be noticed
          // afterwards. If it is still the same, the member stays on this page.
          const original = app.model.activeId;
          await copyStory(app, turn, app.model.texts.partlyCopied);
          // A member who has gone elsewhere in the meantime isn't moved.
          if (app.model.activeId !== original && app.state.route === storyHistory.route) app.navigate("chat");
        },
        submitButton("Create copy"),
      );
    },
  },
};
