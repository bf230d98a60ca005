import { type Fields, isRecord, recordOf, textOf, textsOf } from "../../kit/read";

/** The length of a description in lists. */
const MAX_SUMMARY_LENGTH = 2000;

/** A character as the account keeps it: what lists and searches need, and the whole sheet as its content. */
export interface CharacterItem extends Fields {
  item_type: "character";
  title: string;
  summary: string;
  payload: Fields;
}

/** A character who has a whole sheet. */
export function characterItem(character: Fields): CharacterItem {
  const description = textOf(character.description);
  const fields = recordOf(character.fields);
  return {
    item_type: "character",
    title: textOf(character.title).trim(),
    summary: description.slice(0, MAX_SUMMARY_LENGTH),
    source_name: textOf(character.source_name) || "Original",
    content_rating: textOf(character.content_rating),
    visibility: textOf(character.visibility) || "Private",
    canon_mode: textOf(character.canon_mode) || "Full AU",
    tags: textsOf(character.tags),
    payload: {
      ...recordOf(character.payload),
      description,
      appearance: textOf(character.appearance_overview) || textOf(fields.appearance_overview),
      creation_mode: "advanced",
      fields: { ...fields, public_description: description },
    },
  };
}

/** The name and description alone, as the simple page writes them. */
export function simpleItem({ title, description }: Fields): CharacterItem {
  const whole = textOf(description).trim();
  return {
    item_type: "character",
    title: textOf(title).trim(),
    summary: whole.slice(0, 600),
    payload: { description: whole },
    visibility: "Private",
    status: "Draft",
  };
}

/** Changes the description, and its copy in the sheet. */
export const withDescription = (payload: Fields, description: string): Fields => ({
  ...payload,
  description,
  ...(isRecord(payload.fields) && "public_description" in payload.fields
    ? { fields: { ...payload.fields, public_description: description } }
    : {}),
});
