import { closeDialog } from "../app/app-dialog";
import type { Action, Actions } from "../app/tool";
import type { ConnectedRpModel, TurnKind } from "../model/types";
import { repliesOf } from "./replies";
import type { Transcript } from "./transcript";

/** The actions of the buttons below the latest reply and in the error line. */
export function turnActions(transcript: Transcript): Actions {
  const choose =
    (step: -1 | 1): Action =>
    ({ model }) => {
      const latest = model.controller.latest();
      if (!latest) return;
      const replies = repliesOf(latest);
      const wanted = replies[replies.findIndex(({ id }) => id === latest.displayedVariantId) + step];
      if (wanted) return model.controller.selectVariant(wanted.id);
    };

  const reply =
    (kindNow: (model: ConnectedRpModel) => TurnKind): Action =>
    async (app) => {
      closeDialog(app);
      await transcript.follow(app.model.run(kindNow(app.model)));
    };

  return {
    prev: choose(-1),
    next: choose(1),
    "continue-ai": reply(() => "ai"),
    // A message without a reply gets its first one; there is nothing to replace yet.
    regenerate: reply((model) => model.freshReplyKind()),
    async retry({ model }) {
      await transcript.follow(model.retry());
      await model.save();
    },
  };
}
