/** Tells values apart without keeping a second copy of them: length, and a 32-bit hash in base 36. */
export function fingerprint(value: string): string;
export function fingerprint(value: string | null): string | null;
export function fingerprint(value: string | null): string | null {
  if (value === null) return null;
  let hash = 5381;
  for (let at = 0; at < value.length; at += 1) hash = (Math.imul(hash, 33) + value.charCodeAt(at)) >>> 0;
  return `${value.length}:${hash.toString(36)}`;
}
