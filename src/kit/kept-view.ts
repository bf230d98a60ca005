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
let pause: ReturnType<typeof setTimeout> | undefined;

/** Empty values leave the address. */
export function keepView(view: View): void {
  for (const [name, value] of Object.entries(view)) waiting.set(name, [value].flat());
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
  waiting.clear();
  if (address.href !== location.href) history.replaceState(history.state, "", address);
}
