import { isPicture } from "../../creators/shared/picture";
import { latest } from "../../kit/latest";
import { partOf } from "../../kit/part-of";
import { looseTextOf } from "../../kit/read";

/** A step's picture, and the ways to choose, show and remove it. */
export interface PictureChoice {
  /** The address of the picture on the page. Empty when there is none. */
  address(): string;
  /** A file that was chosen here and has no address yet. */
  file(): File | null;
  /** Whether the member has removed the picture here. */
  isRemoved(): boolean;
  open(): void;
  remove(): void;
  /** Shows an address or a file that comes from the host. */
  take(given: { address?: unknown; file?: unknown }): void;
}

interface PictureParts {
  /** Selectors of the file field and of the line for what is wrong with a file. */
  chooser: string;
  fault: string;
  kinds: readonly string[];
  /** What is wrong with a file. Empty when nothing is. */
  faultOf(file: File): string;
  show(choice: PictureChoice): void;
  chosen(file: File): void;
}

export function pictureChoice(root: HTMLElement, signal: AbortSignal, parts: PictureParts): PictureChoice {
  const choices = latest();
  const chooser = partOf<HTMLInputElement>(root, parts.chooser);
  /** A chosen file is shown under a temporary address. */
  let address = "";
  let file: File | null = null;
  let isRemoved = false;

  function release(): void {
    if (file) URL.revokeObjectURL(address);
  }

  function say(fault: string): void {
    const line = partOf(root, parts.fault);
    line.textContent = fault;
    line.hidden = !fault;
  }

  function settle(next: { address?: string; file?: File | null; isRemoved?: boolean }): void {
    choices.drop();
    release();
    file = next.file ?? null;
    address = file ? URL.createObjectURL(file) : (next.address ?? "");
    isRemoved = next.isRemoved ?? false;
    say("");
    parts.show(choice);
  }

  async function choose(chosen: File): Promise<void> {
    const isCurrent = choices.start();
    const fault = parts.faultOf(chosen) || ((await isPicture(chosen)) ? "" : "This image could not be read.");
    if (signal.aborted || !isCurrent()) return;
    if (fault) return say(fault);
    settle({ file: chosen });
    parts.chosen(chosen);
  }

  const choice: PictureChoice = {
    address: () => address,
    file: () => file,
    isRemoved: () => isRemoved,
    open: () => chooser.click(),
    remove: () => settle({ isRemoved: true }),
    take({ address: given, file: picture }) {
      const isFit = picture instanceof File && parts.kinds.includes(picture.type.toLowerCase());
      settle(isFit ? { file: picture } : { address: looseTextOf(given) });
    },
  };

  signal.addEventListener("abort", release, { once: true });
  chooser.addEventListener(
    "change",
    () => {
      const chosen = chooser.files?.[0];
      if (chosen) void choose(chosen);
      // Otherwise the browser ignores a member who chooses the same file again.
      chooser.value = "";
    },
    { signal },
  );
  return choice;
}
