/** A name's first letter. An emoji or a letter of a fancy alphabet stays whole, which `name[0]` would cut in half. */
export const initialOf = (name: string): string => (Array.from(name.trim())[0] ?? "").toUpperCase();

/** Begins a word with a capital: stored kinds and states are in lower case. */
export const capitalise = (word: string): string => word.charAt(0).toUpperCase() + word.slice(1);
