let isInStory = false;

/** A module knows while it draws whether it stands in a member's story, or by itself. */
export function drawnAt(place: Element, draw: () => void): void {
  isInStory = place.closest("[data-module]") !== null;
  draw();
}

/** Of two sentences the one that is true where the module stands. Asked while it draws. */
export const saidHere = (inStory: string, alone: string): string => (isInStory ? inStory : alone);
