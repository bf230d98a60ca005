import { jsonCopy } from "../../kit/json";
import { AT_ODDS, bothTexts, putText, textAt } from "./at-odds";
import { newerSince, withRow } from "./spared";
import type { RpData, StoryState } from "./story-data";
import { storiesAtOdds } from "./story-state";

interface Changes {
  /** The story as the member has seen it, and as they have changed it since. */
  seen: StoryState;
  mine: RpData;
}

/**
 * The changes without those that would take the place of newer words than their member has seen: a row that was deleted
 * stays, and a text waits among what is typed until they have been asked.
 */
export function besideNewer({ seen, mine }: Changes, now: StoryState): Changes & { isSpared: boolean } {
  const spared = newerSince(seen, mine, now);
  for (const row of spared) {
    seen = withRow(seen, row, true);
    mine = withRow(mine, row);
  }
  const found = Object.entries(storiesAtOdds(seen, mine, now));
  if (found.length > 0) {
    seen = jsonCopy(seen);
    for (const [place] of found) for (const story of [seen, mine]) putText(story, place, textAt(now, place));
    const { [AT_ODDS]: waiting = {}, ...forms } = mine.formDrafts;
    const texts = found.map(([place, text]) => [place, bothTexts(waiting[place] ?? "", text)]);
    mine = { ...mine, formDrafts: { ...forms, [AT_ODDS]: { ...waiting, ...Object.fromEntries(texts) } } };
  }
  return { seen, mine, isSpared: spared.length > 0 };
}
