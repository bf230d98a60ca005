import { madeUpTime } from "../../backend/cloud-sync/versions";
import { CHARACTER_LIBRARY_KEY } from "../../device/character-library";
import { type Fields, isRecord, listOf, looseTextOf, recordOf, recordsOf, textOf, textsOf } from "../../kit/read";
import { changeJson, readJson, type Store } from "../../kit/storage";
import { PLACEHOLDERS } from "../cast/quick-character";
import type { Creation } from "../shared/creation";
import { isDraftOf } from "../shared/is-draft-of";
import { storedRow, withRow } from "../shared/private-save";
import { currentTitle } from "../shared/renamed";

export const charactersOf = (device: Store): Fields[] =>
  readJson(device, CHARACTER_LIBRARY_KEY, (library) => recordsOf(recordOf(library).characters));

/** The library's row of a character that was saved to the account. */
export const storedCharacter = (device: Store, draft: Fields): Fields | undefined =>
  storedRow(charactersOf(device), draft);

/** A quick character, or one of an older version, has only a few words. They are the start of a whole sheet. */
export function draftOfShortRow(row: Fields): Fields {
  const writtenText = (field: keyof typeof PLACEHOLDERS) =>
    row[field] === PLACEHOLDERS[field] ? "" : looseTextOf(row[field]);
  const name = looseTextOf(row.name);
  const draft = {
    id: looseTextOf(row.id),
    title: name,
    description: writtenText("description"),
    tags: textsOf(row.tags),
    fields: { identity: { full_name: name, occupation: writtenText("role") } },
  };
  return { ...draft, updated: madeUpTime(draft) };
}

/** The description in the row itself comes last, since lists shorten it. */
export function draftOfStored(row: Fields): Fields {
  if (!isRecord(row.creatorDraft) && !isRecord(row.payload) && row.name) return draftOfShortRow(row);
  const draft = recordOf(row.creatorDraft);
  const first = (...texts: unknown[]) => texts.map((text) => textOf(text)).find(Boolean) ?? "";
  return {
    ...draft,
    // A quick character's id is a number, which can be 0.
    id: looseTextOf(row.id),
    title: currentTitle(draft.title, row),
    description: first(draft.description, recordOf(row.payload).description, row.description, row.summary),
  };
}

/**
 * Puts a saved character into the library. If the `draft` began as a quick character there, it replaces that one.
 * Returns false when the device has no room.
 */
export function keepCharacter(
  device: Store,
  { formerId, ...creation }: Creation & { id: string },
  draft: Fields = creation.creatorDraft,
): boolean {
  const { payload, title, summary } = creation;
  const row: Fields = {
    ...creation,
    name: title,
    description: textOf(payload.description) || summary,
    role: textOf(recordOf(recordOf(payload.fields).identity).occupation),
    ownedByUser: true,
    status: "saved",
  };
  return changeLibrary(device, ({ characters, selected, recent, ...library }) => {
    const rows = recordsOf(Array.isArray(characters) ? characters : []);
    const isKnown = rows.some(({ id }) => id === row.id);
    const quick = isKnown
      ? undefined
      : rows.find((each) => isQuickCharacter(each) && isDraftOf(draft, draftOfShortRow(each), each.name));
    // On this device, the former number may belong to another character.
    const isFree = !rows.some((each) => each !== quick && [each.id, each.formerId].includes(formerId));
    if (formerId !== undefined && isFree) row.formerId = formerId;
    const known = quick
      ? rows.map((each) => (each === quick ? { ...quick, id: row.id, formerId: quick.id } : each))
      : rows;
    const withNewId = (ids: unknown) => listOf(ids).map((id) => (quick && id === quick.id ? row.id : id));
    return { ...library, selected: withNewId(selected), recent: withNewId(recent), characters: withRow(known, row) };
  });
}

/** Quick characters have a number as their id until they are saved. */
const isQuickCharacter = ({ id, ownedByUser }: Fields): boolean => typeof id === "number" && ownedByUser === true;

/** Reads the library again, changes it and stores it. Returns false when the device has no room. */
export const changeLibrary = (device: Store, change: (library: Fields) => Fields): boolean =>
  changeJson(
    device,
    CHARACTER_LIBRARY_KEY,
    (value) => ({ characters: [], selected: [], recent: [], ...recordOf(value) }),
    change,
  ) !== null;
