/**
 * Pictures this server keeps are stored by their path alone, because a member may reach the same data
 * at another port tomorrow. On the way out they get the address the caller used, on the way in they lose it.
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
