import { type Fields, recordOf } from "../../kit/read";
import type { DraftDesk, Pictured } from "./draft-desk";
import { isDraftOf } from "./is-draft-of";

/** What was changed of a saved creation and not saved yet: `now`, which lies on the desk, or among the drafts. */
export function unsavedOf(desk: DraftDesk, now: Fields, row: Fields): Pictured | undefined {
  const isOfRow = (draft: Fields) =>
    [row, recordOf(row.creatorDraft)].some((begun) => isDraftOf(draft, begun, row.title ?? row.name));
  return [{ draft: now, picture: desk.picture() }, ...desk.aside()].find(
    ({ draft }) => isOfRow(draft) && !desk.isSaved(draft, row),
  );
}

/**
 * Puts a creation of the device's list on the desk: with what was changed and not saved yet, else as it was saved. What
 * lay there waits among the saved drafts. False when the device has no room for it: nothing has changed then.
 */
export function editSaved(
  desk: DraftDesk,
  { now, row, begins, picture }: { now: Fields; row: Fields; begins: Fields; picture: string },
): boolean {
  const left = unsavedOf(desk, now, row);
  if (left) return left.draft === now || desk.open(left.draft);
  return desk.open({ ...begins, image: picture });
}
