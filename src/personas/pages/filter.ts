import type { LocalPersona, PersonaStore } from "../../device/personas";
import { foldText } from "../../kit/fold";

export const FILTERS = ["all", "favorites", "recent"] as const;
export type Filter = (typeof FILTERS)[number];

/** The personas of one tab that match the search, in the order in which they are shown. */
export function personasToShow({ personas, recent }: PersonaStore, filter: Filter, search: string): LocalPersona[] {
  const words = foldText(search);
  const found = personas.filter(({ name, description, tags }) =>
    foldText([name, description, ...tags].join(" ")).includes(words),
  );
  if (filter === "all") return found;
  if (filter === "favorites") return found.filter(({ favorite }) => favorite);
  return found
    .filter(({ id }) => recent.includes(id))
    .sort((one, other) => recent.indexOf(one.id) - recent.indexOf(other.id));
}
