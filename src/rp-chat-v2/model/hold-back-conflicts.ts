import { jsonCopy } from "../../kit/json";
import type { Row } from "../../kit/rebase";
import { deletedButChanged, withRow } from "./deletion-conflicts";
import type { RpData, StoryState } from "./story-data";
import { findStoryConflicts } from "./story-state";
import { bothTexts, CONFLICTS_DRAFT, nameOfEntry, putText, textAt } from "./text-conflicts";

interface Changes {
  /** The story as the member has seen it, and as they have changed it since. */
  seen: StoryState;
  mine: RpData;
}

/**
 * Holds back the changes that would replace something newer than the member has seen. A deleted row comes back if
 * another device has changed it. A text that was changed on both devices waits with the member's typed words, until
 * they choose one of the two (see text-conflicts.ts).
 */
export function holdBackConflicts({ seen, mine }: Changes, now: StoryState): Changes & { notDeleted: string[] } {
  const restored = deletedButChanged(seen, mine, now);
  for (const row of restored) {
    seen = withRow(seen, row, true);
    mine = withRow(mine, row);
  }
  const found = Object.entries(findStoryConflicts(seen, mine, now));
  if (found.length > 0) {
    seen = jsonCopy(seen);
    for (const [place] of found) for (const story of [seen, mine]) putText(story, place, textAt(now, place));
    const { [CONFLICTS_DRAFT]: waiting = {}, ...forms } = mine.formDrafts;
    const texts = found.map(([place, text]) => [place, bothTexts(waiting[place] ?? "", text)]);
    mine = { ...mine, formDrafts: { ...forms, [CONFLICTS_DRAFT]: { ...waiting, ...Object.fromEntries(texts) } } };
  }
  return { seen, mine, notDeleted: restored.map(({ row }) => (isConcealed(row) ? "" : nameOfEntry(row))) };
}

/** Whether members only see the entry's name once they have revealed it. */
const isConcealed = ({ isPrivate, restricted }: Row): boolean => isPrivate === true || restricted === true;
