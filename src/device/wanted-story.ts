import { currentMemberId } from "../backend/client";
import { isRecord, numberOf, recordOf, textOf } from "../kit/read";
import { deviceStore, readJson, writeJson } from "../kit/storage";

/** What the Start dialog shows of a story. It is stored because Home may not list the story itself. */
export interface WantedStory {
  id: string;
  title: string;
  image: string;
  /** A scenario that its member has written and not published. */
  isOwn?: boolean;
}

/**
 * The story that a new member wants to start, but needs an account or a persona for. The link in the confirmation mail
 * opens a new tab, so the story is kept on the device, for one day and only for this member.
 */
const KEY = "rerozora.wanted-story";
const DAY = 24 * 60 * 60_000;

export const rememberWantedStory = ({ id, title, image, isOwn }: WantedStory): boolean =>
  writeJson(deviceStore, KEY, { id, title, image, isOwn, member: currentMemberId() ?? "", at: Date.now() });

/** Forgets the wanted story if it has this id, or in any case if no id is given. */
export function forgetWantedStory(id?: string): void {
  if (id === undefined || textOf(readJson(deviceStore, KEY, recordOf).id) === id) deviceStore.remove(KEY);
}

/** The wanted story of this member, or of the visitor that they were before they signed in. */
export function wantedStory(): WantedStory | null {
  const kept = readJson(deviceStore, KEY, (stored) => (isRecord(stored) ? stored : null));
  if (!kept) return null;
  const [id, member, age] = [textOf(kept.id), textOf(kept.member), Date.now() - numberOf(kept.at)];
  if (id && age < DAY && [currentMemberId(), ""].includes(member)) {
    return { id, title: textOf(kept.title), image: textOf(kept.image), isOwn: kept.isOwn === true };
  }
  forgetWantedStory();
  return null;
}
