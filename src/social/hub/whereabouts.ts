/**
 * A view that is drawn anew takes the pressed control away, and with it the place of whoever works by keyboard. They go
 * on at the control that is the same, at the one that led to where they come back from, or at the view's beginning.
 */
export interface Whereabouts {
  /** Before a view goes. */
  remember(depth: number): void;
  /** Once a view is there: `backFrom` is the address that the member returns from. */
  restore(depth: number, backFrom: string | null): void;
}

export function whereabouts(stage: HTMLElement): Whereabouts {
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
      // Whoever has gone on to something else meanwhile stays there.
      if (![document.body, stage].includes(document.activeElement as HTMLElement)) return;
      const controls = [...stage.querySelectorAll<HTMLElement>("button, a, input, textarea")];
      const same = controls.find((each) => each.dataset.opens === backFrom || nameOf(each) === control);
      (same ?? stage).focus({ preventScroll: true });
    },
  };
}

const nameOf = ({ dataset, ariaLabel }: HTMLElement): string =>
  JSON.stringify([dataset.opens, dataset.action, dataset.value, ariaLabel]);
