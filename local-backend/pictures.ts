/**
 * The addresses of this server's pictures are stored as paths, because the server may use another port tomorrow.
 * Answers get the address that the caller used, and requests lose it.
 */
const STORED = /^\/storage\/v1\/[a-z]+\/[\w.-]+$/;

export function withAddresses(value: unknown, origin: string): unknown {
  return mapTexts(value, (text) => (STORED.test(text) ? origin + text : text));
}

export function withoutAddresses(value: unknown, origin: string): unknown {
  return mapTexts(value, (text) =>
    text.startsWith(origin) && STORED.test(text.slice(origin.length)) ? text.slice(origin.length) : text,
  );
}

function mapTexts(value: unknown, change: (text: string) => string): unknown {
  if (typeof value === "string") return change(value);
  if (Array.isArray(value)) return value.map((entry) => mapTexts(entry, change));
  if (typeof value !== "object" || value === null || Object.getPrototypeOf(value) !== Object.prototype) return value;
  return Object.fromEntries(Object.entries(value).map(([key, entry]) => [key, mapTexts(entry, change)]));
}
