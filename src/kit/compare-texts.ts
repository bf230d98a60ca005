let language: Intl.Collator | undefined;

/**
 * Compares two texts as `localeCompare` does, a hundred times as fast. The collator is slow to create, so it is created
 * for the first comparison, not while the page loads.
 */
export function compareTexts(one: string, other: string): number {
  language ??= new Intl.Collator();
  return language.compare(one, other);
}
