import { closestTo } from "../../kit/closest-to";
import { guardRowRemoval } from "../../kit/double-taps";
import { friendly, normalizeError } from "../contracts";
import { toast } from "./toast";

/** Runs the work that a control starts, only once at a time. A failure is shown as a toast. */
export async function runPress(control: HTMLElement, work: () => unknown): Promise<void> {
  if (control.dataset.busy) return;
  control.dataset.busy = "1";
  control.ariaBusy = "true";
  try {
    await work();
  } catch (failure) {
    showFailure(failure);
  } finally {
    delete control.dataset.busy;
    control.ariaBusy = null;
  }
}

export function showFailure(failure: unknown): void {
  console.error("[social]", failure);
  toast(friendly(normalizeError(failure)), "error");
}

export type PressActions = Readonly<Record<string, (control: HTMLElement) => unknown>>;

/**
 * Connects the buttons in a place with their functions, by `data-action`. This also holds for buttons that are drawn
 * later.
 *
 *   onPress(place, { accept: async ({ dataset }) => … });
 *
 * `removing` names the actions that remove the row of their button. The second tap of a double tap is then ignored, so
 * that it doesn't hit the row that has moved up.
 */
export function onPress(place: HTMLElement, actions: PressActions, removing: readonly string[] = []): void {
  const known = new Map(Object.entries(actions));
  const press = guardRowRemoval(place, `:is(${removing.map((action) => `[data-action="${action}"]`).join()})`);
  place.addEventListener("click", (event) => {
    const control = closestTo(event, "[data-action]");
    const work = known.get(control?.dataset.action ?? "");
    if (!control || !work || control.dataset.busy) return;
    void press(event, control, () => runPress(control, () => work(control)));
  });
}
