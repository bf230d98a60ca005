import { shownTime } from "../../backend/cloud-sync/versions";
import { localTime } from "../../kit/local-time";
import { type Fields, recordOf, textOf } from "../../kit/read";
import type { DraftTexts } from "../shared/draft-page";
import { idsIn } from "./sheets";

export const CREATE_SCENARIO = "Create Scenario";

interface PageTexts {
  notKept: string;
  /** The message after Save Draft. */
  copied: string;
  /** My Drafts: the text of an empty list, and the line below each draft's title. */
  none: string;
  untitled?: string;
  about(draft: Fields, saved: string): string;
  discard?: true;
  header?: string;
}

/** A scenario page's messages about its draft. The ones that aren't given are the same on all pages. */
export const scenarioTexts = ({ notKept, copied, none, untitled, about, discard, header }: PageTexts): DraftTexts => ({
  notKept,
  noRoom: notKept,
  noRoomForCopy: notKept,
  copied: ["Draft saved", copied],
  untitled: untitled ?? "Untitled Scenario",
  drafts: {
    none,
    about: (draft) => about(draft, localTime(shownTime(draft))),
    ...(discard && { discard: "Delete this local draft?" }),
  },
  header: { label: "Show decorative castle header", ...(header ? { more: header } : {}) },
  privacy: "Private on this device",
  ready: "Private draft · Stored on this device",
});

export const ratingOf = ({ rating }: Fields): string => textOf(rating) || "Unrated";

export const castSizeOf = ({ carry, cast }: Fields): number => idsIn(recordOf(carry).cast ?? cast).length;
