import type { Markup } from "../../../kit/html";

let isInStory = false;

/** Notes whether the module that is drawn here stands in a member's story, or by itself. */
export function drawnAt(place: Element, draw: () => void): void {
  isInStory = place.closest("[data-module]") !== null;
  draw();
}

/** Asked while a module draws, or answers what was pressed there. */
export const isDrawnInStory = (): boolean => isInStory;

/** Of two sentences the one that is true where the module stands. */
export const saidHere = <Words extends string | Markup>(inStory: Words, alone: Words): Words =>
  isInStory ? inStory : alone;
