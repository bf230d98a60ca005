import type { Query } from "../kit/address";
import type { Language } from "./operator";

/** A text of the centre in both its languages. */
export type Translations = readonly [english: string, portuguese: string];

/** Everything except "pt" means English. */
export const language = (): Language => (new URLSearchParams(location.search).get("lang") === "pt" ? "pt" : "en");

export const translate = ([english, portuguese]: Translations): string => (language() === "pt" ? portuguese : english);

/** A link to another view of the centre, in the same language. */
export function centreLink(query: Query = {}): string {
  const parameters = new URLSearchParams({ lang: language() });
  for (const [name, value] of Object.entries(query)) parameters.set(name, String(value ?? ""));
  return `${location.pathname}?${parameters}`;
}
