let language: Intl.Collator | undefined;

/**
 * Compares as `localeCompare` does, a hundred times as fast. What knows the member's alphabet comes with
 * the first words.
 */
export function inAlphabet(one: string, other: string): number {
  language ??= new Intl.Collator();
  return language.compare(one, other);
}
