import { looseTextOf, textOf, textsOf } from "../../kit/read";

/** Personality traits: what is offered, and what counts as the same trait. */
export const TRAIT_PRESETS: readonly string[] = Object.freeze([
  "Kind",
  "Protective",
  "Playful",
  "Serious",
  "Flirty",
  "Curious",
  "Calm",
  "Dominant",
  "Submissive",
  "Intelligent",
  "Sarcastic",
]);

export const TRAIT_LIMIT = 32;

const plain = (trait: string): string => trait.trim().toLocaleLowerCase();

export const hasTrait = (traits: readonly string[], trait: string): boolean =>
  traits.some((each) => plain(each) === plain(trait));

/** The presets, then whatever else was chosen. */
export const traitChoices = (presets: readonly string[], chosen: readonly string[]): string[] => [
  ...presets,
  ...withoutRepeatedTraits(chosen.filter((trait) => !hasTrait(presets, trait))),
];

export function toggleTrait(chosen: readonly string[], trait: string): string[] {
  const at = chosen.findIndex((each) => plain(each) === plain(trait));
  return at < 0 ? [...chosen, trait] : chosen.filter((_, place) => place !== at);
}

/** Adds a trait, in the preset's spelling if there is one. A trait that is already chosen isn't added again. */
export function addTrait(chosen: readonly string[], presets: readonly string[], trait: string): string[] {
  if (hasTrait(chosen, trait)) return [...chosen];
  return [...chosen, presets.find((preset) => plain(preset) === plain(trait)) ?? trait];
}

export const withoutExtraSpaces = (text: string): string => text.trim().replace(/\s+/g, " ");

/** Traits as any creator or version has stored them: as a list, or as one text with separators. */
export function traitsFrom(value: unknown): string[] {
  const traits = Array.isArray(value) ? value.map((each) => looseTextOf(each)) : textOf(value).split(/[,;\n\r]/);
  return withoutRepeatedTraits(traits);
}

/** Each trait at the place of its first mention, in the spelling of its last. */
export function withoutRepeatedTraits(traits: readonly string[]): string[] {
  const named = new Map<string, string>();
  for (const trait of traits) if (trait.trim()) named.set(plain(trait), trait.trim());
  return [...named.values()];
}

export const exactTraits = (value: unknown): string[] => [
  ...new Set(
    textsOf(value)
      .map((trait) => trait.trim())
      .filter(Boolean),
  ),
];
