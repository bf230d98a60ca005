/**
 * The element matching `selector` in which an event happened. A press on a button often hits the picture inside it, so
 * `event.target` alone isn't enough.
 */
export const closestTo = <Kind extends HTMLElement = HTMLElement>({ target }: Event, selector: string): Kind | null =>
  target instanceof Element ? target.closest<Kind>(selector) : null;
