import { closestTo } from "../../kit/closest-to";
import { pressesIn } from "../../kit/single-presses";
import { friendly, normalizeError } from "../contracts";
import { toast } from "./toast";

/** Work that a control starts: once at a time, and a failure is said in passing. */
export async function runPress(control: HTMLElement, work: () => unknown): Promise<void> {
  if (control.dataset.busy) return;
  control.dataset.busy = "1";
  control.ariaBusy = "true";
  try {
    await work();
  } catch (failure) {
    tellFailure(failure);
  } finally {
    delete control.dataset.busy;
    control.ariaBusy = null;
  }
}

export function tellFailure(failure: unknown): void {
  console.error("[social]", failure);
  toast(friendly(normalizeError(failure)), "error");
}

export type PressActions = Readonly<Record<string, (control: HTMLElement) => unknown>>;

/**
 * What the buttons in a place do, by their `data-action`, however often the place is drawn again:
 *
 *   onPress(place, { accept: async ({ dataset }) => … });
 *
 * Those named in `taking` take away the row that they stand in: one press takes one, and none that comes up
 * in its place.
 */
export function onPress(place: HTMLElement, actions: PressActions, taking: readonly string[] = []): void {
  const known = new Map(Object.entries(actions));
  const press = pressesIn(place, `:is(${taking.map((action) => `[data-action="${action}"]`).join()})`);
  place.addEventListener("click", (event) => {
    const control = closestTo(event, "[data-action]");
    const work = known.get(control?.dataset.action ?? "");
    if (!control || !work || control.dataset.busy) return;
    void press(event, control, () => runPress(control, () => work(control)));
  });
}
