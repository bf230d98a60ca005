/** Sets a select list as the page wants it. The app's own list over it follows. */
export function chooseOption(select: HTMLSelectElement, value: string): void {
  select.value = value;
  select.dispatchEvent(new Event("rerozora:sync"));
}
