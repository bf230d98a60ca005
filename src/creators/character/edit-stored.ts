import { type Fields, recordOf, textOf, wordOf } from "../../kit/read";
import type { Store } from "../../kit/storage";
import { characterDesk, characterNow } from "./draft";

/**
 * Puts a character of the device's library on the desk, for both ways to write it, with what was changed and not saved
 * yet. Whoever lay there waits among the saved drafts. False when the device has no room for it: nothing has changed then.
 */
export function editStoredCharacter(device: Store, row: Fields): boolean {
  const desk = characterDesk(device);
  const saved = recordOf(row.creatorDraft);
  // One that was saved anew elsewhere since is newer than what was left here.
  const isUnsaved = ({ id, updated }: Fields) =>
    [row.id, saved.id].some((known) => known !== undefined && wordOf(known) === id) &&
    textOf(updated) > textOf(saved.updated);
  if (isUnsaved(characterNow(device))) return true;
  const left = desk.aside().find(({ draft }) => isUnsaved(draft));
  return left ? desk.open(left.draft, left.picture) : desk.open(draftOfStored(row), textOf(row.image));
}

/** Lists carry a shortened description, so theirs comes last. */
export function draftOfStored(row: Fields): Fields {
  const draft = recordOf(row.creatorDraft);
  const first = (...texts: unknown[]) => texts.map((text) => textOf(text)).find(Boolean) ?? "";
  return {
    ...draft,
    // Somebody made in passing has a number, which may be 0.
    id: wordOf(row.id),
    title: first(draft.title, row.title, row.name),
    description: first(draft.description, recordOf(row.payload).description, row.description, row.summary),
  };
}
