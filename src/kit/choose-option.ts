/** Sets a select list as the page wants it. */
export function chooseOption(select: HTMLSelectElement, value: string): void {
  select.value = value;
  listChanged(select);
}

/** A page has changed the value or the options itself: the app's own list over the select follows. */
export const listChanged = (select: HTMLSelectElement): boolean => select.dispatchEvent(new Event("rerozora:sync"));
