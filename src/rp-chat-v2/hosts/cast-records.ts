import { isNameTaken, NAME_TAKEN, withNewName } from "../../creators/shared/renamed";
import type { LibraryCharacter } from "../../device/character-library";
import { type Fields, looseTextOf, recordOf, textsOf } from "../../kit/read";
import { rebase } from "../../kit/rebase";
import { removeFromCast } from "../model/names";
import { portraitOf, putPortrait } from "../model/portraits";
import type { CastCharacter, RpData } from "../model/story-data";
import type { CastMember, Presence } from "../modules/cast-characters/cast";
import { refuseConflict } from "./merge-edits";
import { identityOf } from "./people";
import { profileText, withoutEmptied } from "./profile-texts";

/** Turns the story's cast into what its module shows, and the member's changes back into the story. */

/** Whether a character is in the scene. Undefined if the story doesn't say. */
type IsPresent = (character: CastCharacter) => boolean | undefined;

const PRESENCES = new Map<boolean | undefined, Presence>([
  [true, "present"],
  [false, "offscreen"],
]);

export function castIn(data: RpData, isPresent: IsPresent): Fields[] {
  // Memories name people by their ids or by their names.
  const remembered = data.memories
    .filter(({ archived }) => !archived)
    .map(({ whoRemembers, participants }) => new Set([...whoRemembers, ...participants]));
  return data.cast.map((member) => {
    const { id, name } = member;
    const names = [id, name, ...textsOf(member.aliases)];
    return {
      ...member,
      identityId: identityOf(member),
      portrait: portraitOf(data, id),
      presence: PRESENCES.get(isPresent(member)) ?? "unknown",
      sourceType: member.sourceCharacterId || member.content_id ? "library" : "rp",
      profile: {
        ...recordOf(member.profile),
        details: profileText(member, "details"),
        background: profileText(member, "background"),
      },
      role: profileText(member, "role"),
      lockFields: recordOf(member.lockFields),
      links: {
        worldBibleId: id,
        relationships: data.relationships.filter(({ a, b }) => a === id || b === id).length,
        memories: remembered.filter((people) => names.some((each) => people.has(each))).length,
      },
    };
  });
}

const revisionOf = ({ revision }: Fields): string => looseTextOf(revision) || "0";

const editableFields = ({ name, role, notes, profile, lockFields, portrait }: Fields) => ({
  name: looseTextOf(name),
  role: looseTextOf(role),
  notes: looseTextOf(notes),
  profile: recordOf(profile),
  lockFields: recordOf(lockFields),
  portrait: looseTextOf(portrait),
});

/**
 * Merges what the member has changed since they opened the character (`previous`) into the stored one. Fails with the
 * sentence to show.
 */
export function saveCastMember(data: RpData, incoming: CastMember, previous: CastMember): void {
  const stored = data.cast.find((member) => identityOf(member) === incoming.identityId);
  if (!stored) throw new Error("Character is no longer in this RP.");
  const now = editableFields({ ...stored, portrait: portraitOf(data, stored.id) });
  const shown = castIn(data, () => undefined).find(({ id }) => id === stored.id);
  refuseConflict(
    editableFields(previous),
    editableFields(incoming),
    editableFields({ ...shown }),
    "Character changed. Reopen before saving.",
  );
  const { portrait, ...words } = rebase(editableFields(previous), editableFields(incoming), now);
  const isRenamed = words.name !== stored.name;
  if (isRenamed && isNameTaken(data.cast, stored.id, words.name)) throw new Error(NAME_TAKEN);
  const saved = {
    ...withoutEmptied(stored, previous, incoming),
    ...words,
    ...(isRenamed && withNewName(stored, words.name)),
    revision: Number(revisionOf(stored)) + 1,
  };
  data.cast = data.cast.map((member) => (member.id === stored.id ? saved : member));
  if (portrait !== now.portrait) putPortrait(data, stored.id, portrait);
}

/** Removes every row of the cast that is this person. */
export function removeCastMember(data: RpData, { identityId }: CastMember): void {
  const rows = data.cast.filter((member) => identityOf(member) === identityId);
  for (const { id } of rows) removeFromCast(data, id);
}

const LIBRARY_IDS = [
  "content_id",
  "linked_character_id",
  "libraryCharacterId",
  "sourceCharacterId",
  "identityId",
  "id",
];

/** Whether this row of the cast is the library's character. */
export const isFromLibrary = (row: Fields, characterId: string): boolean =>
  LIBRARY_IDS.some((name) => looseTextOf(row[name]) === characterId);

/** Adds characters from the library to the cast, each only once. The story decides whether they are in the scene. */
export function addFromLibrary(data: RpData, characters: readonly LibraryCharacter[]): void {
  for (const { id, name, role, description, image } of characters) {
    const source = String(id);
    if (data.cast.some((member) => isFromLibrary(member, source))) continue;
    const member: CastCharacter = {
      id: `library-${source}`,
      sourceCharacterId: id,
      identityId: source,
      content_id: source,
      name,
      role,
      notes: description,
      origin: "Library",
      presence: "unknown",
      present: false,
    };
    data.cast = [...data.cast, member];
    if (image) putPortrait(data, member.id, image);
  }
}
