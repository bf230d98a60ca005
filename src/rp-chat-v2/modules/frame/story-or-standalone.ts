import type { Markup } from "../../../kit/html";

let isInStory = false;

/** Draws a module, and remembers whether it is part of a member's story or has a page of its own. */
export function drawModule(place: Element, draw: () => void): void {
  isInStory = place.closest("[data-module]") !== null;
  draw();
}

/** Only right while a module is drawn, or while it handles a press: it says where the module is that was drawn last. */
export const isDrawnInStory = (): boolean => isInStory;

/** Chooses between a text for modules in a story and one for modules on a page of their own. */
export const storyOrStandalone = <Words extends string | Markup>(inStory: Words, alone: Words): Words =>
  isInStory ? inStory : alone;
