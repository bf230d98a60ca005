/*
 * Offers the quick commands of the composer: two kinds of direction for the next reply, and a
 * sample of web research. A direction is added to the story's `commands` and saved with the model.
 * Research leads through two dialogs to `use-web-background`, which can add one prepared fact to
 * the story's bible. Both ways change the data in memory first and then save, so each guards
 * against adding the same thing twice.
 */
import { btn, note, submitButton } from "../../conversation/ui-components";
import { html } from "../../kit/html";
import { newId } from "../../kit/ids";
import { dialogActions, openAppDialog } from "../app/app-dialog";
import { fields } from "../app/form-fields";
import { startedHere } from "../app/started-here";
import type { Action, Actions } from "../app/tool";
import { placeOf } from "../model/categories";
import type { RpCommand } from "../model/story-data";

/**
 * Makes the action for one kind of direction. The kind is stored with the text, so the same words
 * can be kept once as `ooc` and once as `hidden-command`.
 */
const direction =
  (kind: RpCommand["kind"], title: string): Action =>
  (app) =>
    openAppDialog(
      app,
      title,
      html`${fields([
        { name: "command", label: "Direction for the next reply", as: "area", extra: { required: true } },
      ])}${note("Mock-only request context. This does not accept the current candidate or change canon.")}${dialogActions(
        submitButton("Save next-reply context"),
      )}`,
      async ({ command: text = "" }) => {
        const { model } = app;
        const started = startedHere(app);
        const { commands } = model.data;
        // Saving again after a failure doesn't give the direction twice.
        if (!commands.some((each) => each.kind === kind && each.text === text))
          commands.push({ id: newId(), text, kind });
        // Saves even if nothing was added above. After a failed save the direction is still in
        // memory, and this is what stores it on the second try.
        await model.save();
        started.finish("Local command saved for the next fixture request");
      },
    );

/**
 * Submitting opens a fixed result without reading the query or making a request. Nothing in the
 * story changes until the button in that result is pressed.
 */
const research: Action = (app) =>
  openAppDialog(
    app,
    "Web research · offline mock",
    html`${fields([{ name: "query", label: "Research query", extra: { required: true } }], {
      query: "Conservatory traditions",
    })}${note(
      "No live web request. Only static world-background fields can be filled; scene, date, cast, memories and relationships stay protected.",
    )}${dialogActions(submitButton("Search local sample"))}`,
    () =>
      openAppDialog(
        app,
        "Local sample result",
        html`<article class="tile record-card"><h3>Neutral meeting places</h3><p>This synthetic source describes the conservatory as neutral ground. It is not web-verified.</p></article>${dialogActions(
          btn("use-web-background", "Fill empty static background", "primary"),
        )}`,
      ),
  );

/** What the composer's plus button offers where the page has no menu of its own for it. */
export const QUICK_COMMANDS: Actions = {
  commands: (app) =>
    openAppDialog(
      app,
      "Quick commands",
      html`<div class="action-list">${btn("ooc", "Out-of-character direction")}${btn(
        "hidden-command",
        "RP command · next reply context",
      )}${btn("web-search", "Search the web · mock only")}</div>`,
    ),
  ooc: direction("ooc", "Out-of-character direction"),
  "hidden-command": direction("hidden-command", "RP command"),
  "web-search": research,
  "web-research": research,
  async "use-web-background"(app) {
    const { model } = app;
    const started = startedHere(app);
    const facts = model.data.bible[placeOf("background_facts")];
    // Only a list that exists and is empty is filled. One fact of the member's own is enough to
    // leave it alone, and a missing list isn't created.
    if (facts?.length === 0) {
      facts.push({
        id: newId(),
        title: "Neutral meeting places",
        text: "Synthetic research fixture: the conservatory is neutral ground.",
        source: "manual",
      });
    }
    // Also runs when no fact was added. After a failed save the list already holds the fact, so a
    // second try adds no other but still saves it.
    await model.save();
    started.finish("Empty background filled from local fixture; live state unchanged.");
  },
};
