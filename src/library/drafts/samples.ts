/*
 * Builds the example records anew at each call, in the same form as stored drafts. Ids, titles and
 * descriptions must not vary between calls, because `isExample` compares an entry with a fresh set
 * to tell whether it was changed.
 */
import type { Fields } from "../../kit/read";

/** Example drafts for a member who has none yet. Their times are counted back from now. */
export function sampleDrafts(now: Date): Fields[] {
  // With now at 12:00 UTC, 2 hours give 10:00 UTC on the same day. Until the samples are stored,
  // their ages therefore stay the same however late the page is opened.
  const hoursAgo = (hours: number) => new Date(now.getTime() - hours * 3_600_000).toISOString();
  return [
    {
      id: "demo-seaside",
      type: "scenario",
      title: "Seaside Festival (Draft)",
      description: "A quiet seaside town, a chance encounter…",
      updated: hoursAgo(2),
      cover: "seaside",
      selected: [],
      opening: "The festival lights shimmer across the water.",
    },
    {
      id: "demo-osric",
      type: "character",
      title: "Osric",
      description: "Stoic Knight",
      updated: hoursAgo(5),
      cover: "character",
    },
    {
      id: "demo-banquet",
      type: "scenario",
      title: "Royal Banquet – Tensions",
      description: "Political intrigue, hidden feelings, and a night that changes everything…",
      updated: hoursAgo(24),
      cover: "banquet",
      selected: [1, 2],
      opening: "The doors of the royal hall open before you.",
    },
    {
      id: "demo-untitled",
      type: "scenario",
      title: "Untitled Scenario",
      description: "",
      updated: hoursAgo(48),
      cover: "castle",
      selected: [],
      opening: "",
    },
    {
      id: "demo-ilvane",
      type: "character",
      title: "Ilvane",
      description: "Enigmatic Mage",
      updated: hoursAgo(72),
      cover: "character ilvane",
    },
  ];
}
