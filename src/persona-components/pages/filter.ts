import type { LocalPersona, PersonaStore } from "../store/personas";

export type Filter = "all" | "favorites" | "recent";

/** The personas of one tab that hold the searched words, in the order in which they are shown. */
export function personasShown({ personas, recent }: PersonaStore, filter: Filter, search: string): LocalPersona[] {
  const words = search.toLowerCase();
  const found = personas.filter(({ name, description, tags }) =>
    [name, description, ...tags].join(" ").toLowerCase().includes(words),
  );
  if (filter === "all") return found;
  if (filter === "favorites") return found.filter(({ favorite }) => favorite);
  return found
    .filter(({ id }) => recent.includes(id))
    .sort((one, other) => recent.indexOf(one.id) - recent.indexOf(other.id));
}
