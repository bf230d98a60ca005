import { pictureData, SMALL, scaleDown, WIDE } from "../../creators/shared/picture";
import { latest } from "../../kit/latest";
import type { PersonaDraft } from "./drafts";

export interface ChosenPicture {
  choose(file: File): void;
  remove(): void;
  /** Resolves once the picture that was chosen last is in the draft. */
  settled(): Promise<void>;
}

/** Reads a chosen picture and puts it into the draft. When the device has little room, it stores a smaller one. */
export function chosenPicture(
  draft: PersonaDraft,
  { changed, failed }: { changed(isKept: boolean): void; failed(failure: unknown): void },
): ChosenPicture {
  const choices = latest();
  let reading: Promise<void> = Promise.resolve();

  async function take(file: File): Promise<void> {
    const isCurrent = choices.start();
    const picture = await pictureData(file, WIDE);
    if (!isCurrent()) return;
    const hasRoom = draft.changePicture(picture);
    const smaller = hasRoom ? "" : await scaleDown(file, SMALL);
    if (isCurrent()) changed(hasRoom || draft.changePicture(smaller));
  }

  return {
    choose(file) {
      reading = take(file).catch(failed);
    },
    remove() {
      choices.drop();
      changed(draft.changePicture(""));
    },
    settled: () => reading,
  };
}
