import { isLostConnection } from "../../kit/reason";
import { savingOver } from "./saving";
import { Spared } from "./spared";
import { SAVED_STORY } from "./story-words";
import type { TurnDesk } from "./turn-desk";
import { type RpModelPartners, SavedLater } from "./types";

type Timing = Required<Pick<RpModelPartners, "oneAtATime" | "onceSaved">>;

/**
 * Saves changes one after another: when all earlier writes are done, and never in two tabs at the same time. Without a
 * connection, the changes are kept on the device, and `save` fails with `SavedLater`.
 *
 * `lookAfter` reads the story again a few seconds after a save. Another device may have saved the same document at the
 * same moment, and overwritten the changes.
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
          .catch((failure) => {
            // A row that the member had deleted stays. The next save says so.
            if (failure instanceof Spared) story.isSpared = true;
          }),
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
