import { wholeProfile } from "../../creators/character/studio";
import { valueAt, withValueAt } from "../../kit/places";
import { type Fields, recordOf, textOf, wordOf } from "../../kit/read";

/**
 * The story has a copy of each character's sheet. These are the places in it for texts that the member hasn't written
 * in the story itself.
 */
const IN_SHEET = {
  role: ["fields.identity.occupation"],
  details: ["description", "fields.public_description"],
  background: ["fields.life_history.background"],
};
type Told = keyof typeof IN_SHEET;

const writtenHere = ({ role, profile }: Fields, name: Told): string =>
  wordOf(name === "role" ? role : recordOf(profile)[name]);

const sheetOf = ({ character_profile }: Fields): Fields => wholeProfile(recordOf(character_profile));

export function toldOf(member: Fields, name: Told): string {
  const inSheet = IN_SHEET[name].map((place) => textOf(valueAt(sheetOf(member), place)));
  return [writtenHere(member, name), ...inSheet].find(Boolean) ?? "";
}

/**
 * Removes a text that the member has emptied from the story's copy of the sheet, too. Otherwise it would show again.
 */
export function withoutEmptied<Row extends Fields>(stored: Row, previous: Fields, incoming: Fields): Row {
  const emptied = (Object.keys(IN_SHEET) as Told[]).filter(
    (name) => writtenHere(previous, name) && !writtenHere(incoming, name),
  );
  const sheet = sheetOf(stored);
  const places = emptied.flatMap((name) => IN_SHEET[name]).filter((place) => textOf(valueAt(sheet, place)) !== "");
  if (places.length === 0) return stored;
  const left = places.reduce((each, place) => withValueAt(each, place, ""), sheet);
  return { ...stored, character_profile: sheet === stored.character_profile ? left : left.fields };
}
