/** Shows which of the buttons that stand for one choice is chosen, to those who see the page and those who hear it. */
export function markChosen(buttons: Iterable<HTMLElement>, isChosen: (button: HTMLElement) => boolean): void {
  for (const button of buttons) {
    const chosen = isChosen(button);
    button.classList.toggle("active", chosen);
    button.ariaPressed = String(chosen);
  }
}
