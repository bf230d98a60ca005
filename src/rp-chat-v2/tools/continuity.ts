/*
 * Holds two actions that other screens use through their buttons. One asks the model to rebuild
 * records and reports its answer, the other looks up a reply by its variant id and shows it in a
 * dialog.
 */
import { pill, rpProse } from "../../chat-ui/ui-components";
import { html } from "../../kit/html";
import { doneButton, openAppDialog } from "../app/app-dialog";
import { beginSlowAction } from "../app/slow-action";
import type { Actions } from "../app/tool";
import { wholeId } from "../app/whole-id";

/** Asks the story engine to fill records from the story, and shows the reply from which a record was taken. */
export const CONTINUITY_ACTIONS: Actions = {
  // A button such as `rebuild:cast` gives a target but no category, which is passed on as null.
  // The busy mark is removed even if the rebuild fails, and the failure still reaches the caller.
  async rebuild(app, [target, category], control) {
    const started = beginSlowAction(app);
    control?.setAttribute("aria-busy", "true");
    try {
      const result = await app.model.rebuild(target, category || null);
      started.finish(result?.message || "Autofill requested.");
    } finally {
      control?.removeAttribute("aria-busy");
    }
  },

  source(app, args) {
    const id = wholeId(args);
    // If no turn holds the reply any more, both lookups give undefined: the pill then says
    // “Provisional / source removed” and a sentence stands in for the text.
    const turn = app.model.rp.turns.find(({ variants }) => variants.some((variant) => variant.id === id));
    const text = turn?.variants.find((variant) => variant.id === id)?.content;
    openAppDialog(
      app,
      "Story source",
      html`
        ${pill(turn?.committedVariantId === id ? "Committed canon" : "Provisional / source removed")}
        <div class="prose story-source">${rpProse(text ?? "The source has been removed from the active story.")}</div>
        ${doneButton("Close")}
      `,
    );
  },
};
