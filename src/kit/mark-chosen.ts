/** Marks the chosen one of several buttons, for screen readers as well. */
export function markChosen(buttons: Iterable<HTMLElement>, isChosen: (button: HTMLElement) => boolean): void {
  for (const button of buttons) {
    const chosen = isChosen(button);
    button.classList.toggle("active", chosen);
    button.ariaPressed = String(chosen);
  }
}
