import { wholeProfile } from "../../creators/character/studio";
import { valueAt, withValueAt } from "../../kit/field-paths";
import { type Fields, looseTextOf, recordOf, textOf } from "../../kit/read";

/**
 * The story has a copy of each character's sheet. These are the places in it for texts that the member hasn't written
 * in the story itself.
 */
const PROFILE_PLACES = {
  role: ["fields.identity.occupation"],
  details: ["description", "fields.public_description"],
  background: ["fields.life_history.background"],
};
type ProfileText = keyof typeof PROFILE_PLACES;

const textInStory = ({ role, profile }: Fields, name: ProfileText): string =>
  looseTextOf(name === "role" ? role : recordOf(profile)[name]);

const sheetOf = ({ character_profile }: Fields): Fields => wholeProfile(recordOf(character_profile));

export function profileText(member: Fields, name: ProfileText): string {
  const inSheet = PROFILE_PLACES[name].map((place) => textOf(valueAt(sheetOf(member), place)));
  return [textInStory(member, name), ...inSheet].find(Boolean) ?? "";
}

/**
 * Removes a text that the member has emptied from the story's copy of the sheet, too. Otherwise it would show again.
 */
export function withoutEmptied<Row extends Fields>(stored: Row, previous: Fields, incoming: Fields): Row {
  const emptied = (Object.keys(PROFILE_PLACES) as ProfileText[]).filter(
    (name) => textInStory(previous, name) && !textInStory(incoming, name),
  );
  const sheet = sheetOf(stored);
  const places = emptied
    .flatMap((name) => PROFILE_PLACES[name])
    .filter((place) => textOf(valueAt(sheet, place)) !== "");
  if (places.length === 0) return stored;
  const left = places.reduce((each, place) => withValueAt(each, place, ""), sheet);
  return { ...stored, character_profile: sheet === stored.character_profile ? left : left.fields };
}
