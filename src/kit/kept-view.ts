import { recordOf } from "./read";
import { nothingUnsaved } from "./typed-work";

/**
 * What a page shows (a category, a search, filters) stands in its address, so that Back, a reload and the way out of an
 * RP come back to it.
 */
export type View = Readonly<Record<string, string | readonly string[]>>;

/** What the address asks for. */
export const askedView = (): URLSearchParams => new URLSearchParams(location.search);

/** Browsers refuse a hundred changes of the address within half a minute, which is soon typed. */
const AT_MOST_EVERY = 500;

const waiting = new Map<string, readonly string[]>();
const besides = new Map<string, unknown>();
let pause: ReturnType<typeof setTimeout> | undefined;

/** Empty values leave the address. */
export function keepView(view: View): void {
  for (const [name, value] of Object.entries(view)) waiting.set(name, [value].flat());
  writeSoon();
}

/**
 * The same for what is nobody else's business, as addresses are handed on: it stands beside the address, in the entry
 * of the browser's history.
 */
export function keepWithEntry(name: string, value: unknown): void {
  besides.set(name, value);
  writeSoon();
}

export const keptWithEntry = (name: string): unknown => recordOf(history.state)[name];

function writeSoon(): void {
  // What was sought and ticked comes back, so that no update has to wait for it.
  nothingUnsaved(document, 'input:is([type="search"], [type="checkbox"])');
  if (pause !== undefined) return;
  write();
  pause = setTimeout(() => {
    pause = undefined;
    write();
  }, AT_MOST_EVERY);
  // Whoever reads the address because the page is being left reads it after these. Added again, they stay the same.
  for (const leaving of ["click", "pagehide"]) window.addEventListener(leaving, write, { capture: true });
}

function write(): void {
  const address = new URL(location.href);
  for (const [name, values] of waiting) {
    address.searchParams.delete(name);
    for (const value of values) if (value) address.searchParams.append(name, value);
  }
  const state = besides.size > 0 ? { ...recordOf(history.state), ...Object.fromEntries(besides) } : history.state;
  if (address.href !== location.href || besides.size > 0) history.replaceState(state, "", address);
  waiting.clear();
  besides.clear();
}
