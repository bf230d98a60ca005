/** Sets a select's value by code, and updates the list that the app draws in its place. */
export function chooseOption(select: HTMLSelectElement, value: string): void {
  select.value = value;
  listChanged(select);
}

/** Call this after changing a select by code: it updates the list that the app draws in its place. */
export const listChanged = (select: HTMLSelectElement): boolean => select.dispatchEvent(new Event("rerozora:sync"));
