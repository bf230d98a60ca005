/*
 * Supplies the fixed demo results and example topics of the web search, and stores chosen results
 * with the story. A stored entry carries a key made of the query and the result's id, by which a
 * later call recognizes it.
 */
import { newId } from "../../kit/ids";
import { textOf } from "../../kit/read";
import type { RpData } from "../model/story-data";

/** What the web research shows while no live search is connected. */
export const REFERENCES = [
  {
    id: "background",
    title: "Background reference",
    type: "Guides",
    text: "A synthetic reference showing where relevant background information and its source summary will appear.",
  },
  {
    id: "context",
    title: "Context and terminology",
    type: "Articles",
    text: "A synthetic reference showing supporting context and terms for the selected research topic.",
  },
  {
    id: "visual",
    title: "Visual reference guide",
    type: "Videos",
    text: "A synthetic reference showing how visual and video results will be presented.",
  },
] as const;

/**
 * Derived from the list, so `id` and `type` accept only values that occur there.
 */
export type Reference = (typeof REFERENCES)[number];

/**
 * The topic is both the button's label and the query it searches for.
 */
export const TOPICS: readonly (readonly [topic: string, drawing: string])[] = [
  ["Real events / news", "important_dates"],
  ["Places / locations", "locations"],
  ["Military equipment", "combat_skills"],
  ["Food / recipes", "favourite_foods"],
  ["Culture / language", "languages_spoken"],
  ["Organizations", "groups_factions"],
  ["Maps / travel", "world_bible"],
  ["Science / technology", "technical_skills"],
];

/** Stores references with the story, each only once per search. */
export function keepReferences(data: RpData, query: string, kept: readonly Reference[]): void {
  const context = data.researchContext ?? [];
  const known = new Set(context.map(({ demoKey }) => textOf(demoKey)));
  // Builds a new array with the earlier entries first; the old array isn't changed.
  data.researchContext = [
    ...context,
    ...kept.flatMap(({ id, title, text }) => {
      // For “tides” and `visual` this is `research-demo:tides:visual`. The query is compared
      // exactly, so “Tides” would count as another search.
      const demoKey = `research-demo:${query}:${id}`;
      if (known.has(demoKey)) return [];
      return [
        {
          id: newId(),
          demoKey,
          title: `${query} — ${title}`,
          text: `DEMO / NOT WEB VERIFIED. ${text}`,
          source: "manual",
          researchStatus: "demo",
        },
      ];
    }),
  ];
}
