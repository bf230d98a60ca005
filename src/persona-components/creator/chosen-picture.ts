import { latest } from "../../kit/latest";
import { dataAddressOf, isFitPicture } from "../../kit/picture-file";

/** The picture file that the member chose last, while it is read and until it is taken back. */
export interface ChosenPicture {
  file(): File | null;
  choose(file: File): void;
  drop(): void;
  /** Waits until the last choice has been read; fails as long as it can't be taken. */
  settled(): Promise<void>;
}

export function chosenPicture(read: (address: string) => void, refused: (failure: unknown) => void): ChosenPicture {
  const choices = latest();
  let file: File | null = null;
  let reading: Promise<void> = Promise.resolve();

  async function take(chosen: File): Promise<void> {
    const isCurrent = choices.start();
    if (!isFitPicture(chosen)) throw new Error("Choose a JPG, PNG or WebP image under 2 MB.");
    const address = await dataAddressOf(chosen);
    if (isCurrent()) read(address);
  }

  return {
    file: () => file,
    choose(chosen) {
      file = chosen;
      reading = take(chosen);
      reading.catch(refused);
    },
    drop() {
      choices.drop();
      file = null;
      reading = Promise.resolve();
    },
    settled: () => reading,
  };
}
