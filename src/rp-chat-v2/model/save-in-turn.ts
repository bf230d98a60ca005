import { isLostConnection } from "../../kit/reason";
import { savingOver } from "./saving";
import { Spared } from "./spared";
import { SAVED_STORY } from "./story-words";
import type { TurnDesk } from "./turn-desk";
import { type RpModelPartners, SavedLater } from "./types";

type Timing = Required<Pick<RpModelPartners, "oneAtATime" | "onceSaved">>;

/**
 * When changes are saved: after all that is on its way, in one tab after the other, and later where there is no
 * connection. `lookAfter` asks a moment later whether the story has kept them: another device may have saved the same
 * document just then.
 */
export function savingInTurn(desk: TurnDesk, { oneAtATime, onceSaved }: Timing) {
  const { story, queue, backend } = desk;
  const saveChanges = savingOver(story, backend);
  const lookAfter = () =>
    onceSaved(
      () =>
        void desk
          .refresh()
          .then(save)
          .catch(() => {}),
    );

  async function save(): Promise<true> {
    story.keepAll();
    if (story.isSaved) return true;
    try {
      await queue.write(() => oneAtATime(`rerozora.rp.${story.id}`, saveChanges));
    } catch (failure) {
      const isKept = story.keepUnsaved();
      if (failure instanceof Spared) story.emit();
      throw isKept && isLostConnection(failure) ? new SavedLater(SAVED_STORY.later, { cause: failure }) : failure;
    }
    story.keepUnsaved();
    story.emit();
    lookAfter();
    return true;
  }

  return { save, lookAfter };
}
