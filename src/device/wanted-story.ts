import { currentMemberId } from "../backend/client";
import { isRecord, numberOf, recordOf, textOf } from "../kit/read";
import { deviceStore, readJson, writeJson } from "../kit/storage";

/** As much of a story as its Start dialog shows. Home may not list the story itself. */
export interface WantedStory {
  id: string;
  title: string;
  image: string;
  /** A scenario that its member has written and not published. */
  isOwn?: boolean;
}

/**
 * The story that a newcomer wants to begin, and for which they still lack an account or a persona. The mail that
 * confirms an account opens a tab of its own, so it waits on the device: for its member, and for a day.
 */
const KEY = "rerozora.wanted-story";
const A_DAY = 24 * 60 * 60_000;

export const rememberWanted = ({ id, title, image, isOwn }: WantedStory): boolean =>
  writeJson(deviceStore, KEY, { id, title, image, isOwn, member: currentMemberId() ?? "", at: Date.now() });

/** Without an id whatever waits is forgotten. */
export function forgetWanted(id?: string): void {
  if (id === undefined || textOf(readJson(deviceStore, KEY, recordOf).id) === id) deviceStore.remove(KEY);
}

/** A visitor's wish is taken along into their account. Nobody takes up another member's. */
export function wantedStory(): WantedStory | null {
  const kept = readJson(deviceStore, KEY, (stored) => (isRecord(stored) ? stored : null));
  if (!kept) return null;
  const [id, member, age] = [textOf(kept.id), textOf(kept.member), Date.now() - numberOf(kept.at)];
  if (id && age < A_DAY && [currentMemberId(), ""].includes(member)) {
    return { id, title: textOf(kept.title), image: textOf(kept.image), isOwn: kept.isOwn === true };
  }
  forgetWanted();
  return null;
}
