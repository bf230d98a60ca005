import { markFieldsSaved } from "./mark-fields-saved";
import { recordOf } from "./read";

/**
 * What a page shows (its category, search and filters) is kept in its address, so that Back, a reload and leaving an RP
 * return to the same view.
 */
export type View = Readonly<Record<string, string | readonly string[]>>;

/** The view that the address asks for. */
export const askedView = (): URLSearchParams => new URLSearchParams(location.search);

/** Browsers refuse more than a hundred changes of the address within half a minute, and typing soon makes that many. */
const MIN_INTERVAL = 500;

const waiting = new Map<string, readonly string[]>();
const historyValues = new Map<string, unknown>();
let pause: ReturnType<typeof setTimeout> | undefined;

/** Writes the view into the address. Empty values are removed from it. */
export function keepView(view: View): void {
  for (const [name, value] of Object.entries(view)) waiting.set(name, [value].flat());
  writeSoon();
}

/**
 * The same for values that others shouldn't see when a member shares the address. They are kept beside it, in the entry
 * of the browser's history.
 */
export function storeInHistory(name: string, value: unknown): void {
  historyValues.set(name, value);
  writeSoon();
}

export const readFromHistory = (name: string): unknown => recordOf(history.state)[name];

function writeSoon(): void {
  // Searches and ticked filters come back after a reload, so an update of the app doesn't have to wait for them.
  markFieldsSaved(document, 'input:is([type="search"], [type="checkbox"])');
  if (pause !== undefined) return;
  write();
  pause = setTimeout(() => {
    pause = undefined;
    write();
  }, MIN_INTERVAL);
  // When the member leaves the page, other listeners may read its address, so the latest view is written before they
  // run. Adding the same listener again has no effect.
  for (const leaving of ["click", "pagehide"]) window.addEventListener(leaving, write, { capture: true });
}

function write(): void {
  const address = new URL(location.href);
  for (const [name, values] of waiting) {
    address.searchParams.delete(name);
    for (const value of values) if (value) address.searchParams.append(name, value);
  }
  const state =
    historyValues.size > 0 ? { ...recordOf(history.state), ...Object.fromEntries(historyValues) } : history.state;
  if (address.href !== location.href || historyValues.size > 0) history.replaceState(state, "", address);
  waiting.clear();
  historyValues.clear();
}
