import { recordOf } from "../../kit/read";
import { BIBLE_KEYS } from "../../service/world-bible";
import { readCastMember, readEntry, rows, storedCastMember, storedEntry } from "./rows";
import type { BibleEntry, RpTimelineEvent } from "./story-data";

/**
 * The fields of the World Bible document. The cast and the timeline are two of its lists, but have screens of their own
 * as well. They are written last, so that a change from those screens wins.
 */
export const WORLD_BIBLE = {
  bible: Object.fromEntries(
    BIBLE_KEYS.map((key, place) => [String(place), rows<BibleEntry>(key, { read: readEntry, store: storedEntry })]),
  ),
  cast: rows("characters", {
    prefix: "cast",
    read: (row, { state }) => readCastMember(row, recordOf(state.scene)),
    store: storedCastMember,
  }),
  timeline: rows<RpTimelineEvent>("story_timeline", { read: readEntry, store: storedEntry }),
};
