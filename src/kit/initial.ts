/** A name's first letter, whole also where it is an emoji or a letter of a fancy alphabet. */
export const initialOf = (name: string): string => (Array.from(name.trim())[0] ?? "").toUpperCase();
