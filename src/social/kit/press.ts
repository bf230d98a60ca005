import { closestTo } from "../../kit/closest-to";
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
 */
export function onPress(place: HTMLElement, actions: PressActions): void {
  const known = new Map(Object.entries(actions));
  place.addEventListener("click", (event) => {
    const control = closestTo(event, "[data-action]");
    const work = known.get(control?.dataset.action ?? "");
    if (control && work) void runPress(control, () => work(control));
  });
}
