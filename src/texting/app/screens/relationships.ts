export interface Relationship {
  a: string;
  b: string;
  text: string;
}

const DASH = /\s[-–—]\s|[-–—]/;

/**
 * Reads lines such as "Ana – Bo: old friends". Names may contain dashes, as long as the dash between them has spaces
 * around it.
 */
export function relationshipsIn(lines: string): Relationship[] {
  return lines
    .split("\n")
    .map((line) => line.trim())
    .filter(Boolean)
    .map((line) => {
      const colon = line.indexOf(":");
      const names = line.slice(0, Math.max(0, colon));
      const free = /\s[-–—]\s/.exec(names) ?? DASH.exec(names);
      const [a, b] = free ? [names.slice(0, free.index), names.slice(free.index + free[0].length)] : ["", ""];
      const found = { a: a.trim(), b: b.trim(), text: line.slice(colon + 1).trim() };
      if (colon < 0 || !found.a || !found.b || !found.text) {
        throw new Error(`Write “${line}” as two names with a dash between them, then a colon and their relationship.`);
      }
      return found;
    });
}
