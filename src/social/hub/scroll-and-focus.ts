/**
 * Restores the scroll position and the focus after a view is drawn. Drawing removes the focused control, so a keyboard
 * user would lose their place. The focus returns to the same control, to the one that opened the screen they come back
 * from, or else to the top of the view.
 */
export interface ScrollAndFocus {
  /** To be called before a view is removed. */
  remember(depth: number): void;
  /** To be called once a view is shown. `backFrom` is the address that the member returns from. */
  restore(depth: number, backFrom: string | null): void;
}

export function keepScrollAndFocus(stage: HTMLElement): ScrollAndFocus {
  const scrolled = new Map<number, number>();
  let control: string | null = null;

  return {
    remember(depth) {
      scrolled.set(depth, scrollY);
      const focused = document.activeElement;
      control = focused instanceof HTMLElement && focused !== stage && stage.contains(focused) ? nameOf(focused) : null;
    },
    restore(depth, backFrom) {
      if (backFrom !== null) scrollTo(0, scrolled.get(depth) ?? 0);
      // The member may have focused something else in the meantime.
      if (![document.body, stage].includes(document.activeElement as HTMLElement)) return;
      const controls = [...stage.querySelectorAll<HTMLElement>("button, a, input, textarea")];
      const same = controls.find((each) => each.dataset.opens === backFrom || nameOf(each) === control);
      (same ?? stage).focus({ preventScroll: true });
    },
  };
}

const nameOf = ({ dataset, ariaLabel }: HTMLElement): string =>
  JSON.stringify([dataset.opens, dataset.action, dataset.value, ariaLabel]);
