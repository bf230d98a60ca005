/**
 * The element of this kind in which something happened: a press lands on a button's picture as often as on the button.
 */
export const closestTo = <Kind extends HTMLElement = HTMLElement>({ target }: Event, selector: string): Kind | null =>
  target instanceof Element ? target.closest<Kind>(selector) : null;
