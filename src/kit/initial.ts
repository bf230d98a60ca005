/** A name's first letter, whole also where it is an emoji or a letter of a fancy alphabet. */
export const initialOf = (name: string): string => (Array.from(name.trim())[0] ?? "").toUpperCase();

/** A word as it begins a line: stored kinds and states are written small. */
export const capitalised = (word: string): string => word.charAt(0).toUpperCase() + word.slice(1);
