import { toast } from "./toast";

export interface TapAgain {
  /** True for the second of two separate presses. A double tap or a held key confirms nothing. */
  isConfirmed(what: string): boolean;
  /** Makes the next press count as the first one. */
  forget(): void;
}

/** Asks for a second press within four seconds before something that can't be undone. */
export function tapAgain(root: HTMLElement): TapAgain {
  let pressedAt = 0;
  let armed: { what: string; at: number } | null = null;
  const notePress = () => {
    pressedAt = performance.now();
  };
  root.addEventListener("pointerdown", notePress);
  root.addEventListener("keydown", ({ repeat }) => {
    if (!repeat) notePress();
  });
  return {
    isConfirmed(what) {
      const now = performance.now();
      const isSecond = armed?.what === what && pressedAt >= armed.at + DOUBLE_TAP && now <= armed.at + TAP_AGAIN;
      armed = isSecond ? null : { what, at: now };
      if (!isSecond) toast("Tap again to confirm.");
      return isSecond;
    },
    forget() {
      armed = null;
    },
  };
}

const TAP_AGAIN = 4000;
const DOUBLE_TAP = 500;
