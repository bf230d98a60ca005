import { recordOf } from "../../kit/read";
import { BIBLE_KEYS } from "../../service/world-bible";
import { readCastMember, readEntry, rows, storedCastMember, storedEntry } from "./rows";
import type { BibleEntry, RpTimelineEvent } from "./story-data";

/**
 * What the World Bible document keeps. Cast and timeline stand in two of its lists and have screens of their own, whose
 * word counts more and which are therefore written last.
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
