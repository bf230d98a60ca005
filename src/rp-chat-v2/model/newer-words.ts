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
 * Holds back the changes that would replace something newer than the member has seen. A deleted row comes back if
 * another device has changed it. A text that was changed on both devices waits with the member's typed words, until
 * they choose one of the two (see at-odds.ts).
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
