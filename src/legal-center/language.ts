import type { Query } from "../kit/address";
import type { Language } from "./operator";

/** A text of the centre in both its languages. */
export type Pair = readonly [english: string, portuguese: string];

/** Only "pt" itself asks for Portuguese. */
export const language = (): Language => (new URLSearchParams(location.search).get("lang") === "pt" ? "pt" : "en");

export const said = ([english, portuguese]: Pair): string => (language() === "pt" ? portuguese : english);

/** A link to another place of the centre, in the language that is being read. */
export function centreLink(query: Query = {}): string {
  const parameters = new URLSearchParams({ lang: language() });
  for (const [name, value] of Object.entries(query)) parameters.set(name, String(value ?? ""));
  return `${location.pathname}?${parameters}`;
}
