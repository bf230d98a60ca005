import { localTime } from "../../kit/local-time";
import { type Fields, recordOf, textOf } from "../../kit/read";
import type { DraftWords } from "../shared/draft-page";
import { idsIn } from "./sheets";

export const CREATE_SCENARIO = "Create Scenario";

interface PageWords {
  notKept: string;
  /** What Save Draft has kept. */
  copied: string;
  /** What My Drafts says where there are none, and of each. */
  none: string;
  untitled?: string;
  about(draft: Fields, saved: string): string;
  discard?: true;
  header?: string;
}

/** What a page of the scenario creator says of its draft; the rest is the same on all of them. */
export const scenarioWords = ({ notKept, copied, none, untitled, about, discard, header }: PageWords): DraftWords => ({
  notKept,
  noRoom: notKept,
  noRoomForCopy: notKept,
  copied: ["Draft saved", copied],
  untitled: untitled ?? "Untitled Scenario",
  drafts: {
    none,
    about: (draft) => about(draft, localTime(textOf(draft.updatedAt))),
    ...(discard && { discard: "Delete this local draft?" }),
  },
  header: { label: "Show decorative castle header", ...(header ? { more: header } : {}) },
  privacy: "Private on this device",
  ready: "Private draft · Stored on this device",
});

export const ratingOf = ({ rating }: Fields): string => textOf(rating) || "Unrated";

export const castSizeOf = ({ carry, cast }: Fields): number => idsIn(recordOf(carry).cast ?? cast).length;
