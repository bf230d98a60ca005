import { type Fields, isRecord, looseTextOf, recordOf, textOf } from "../../kit/read";
import { currentTitle } from "../shared/renamed";

/**
 * A scenario can be written in two forms. They share these five fields but store them under different names. A record
 * that was edited in both forms has each field under both names.
 */
export interface SharedFields {
  title: unknown;
  summary: string;
  rating: unknown;
  cast: unknown;
  opening: string;
}

/** Reads them by the simple form's names. */
export function simpleFormFields(record: Fields): SharedFields {
  const carry = recordOf(record.carry);
  return {
    title: record.title,
    summary: textOf(record.description ?? record.summary),
    rating: record.rating,
    cast: record.cast ?? carry.cast ?? [],
    opening: textOf(record.opening ?? carry.opening) || openingIn(record),
  };
}

/** Reads them by the names of the six steps. */
export function advancedFormFields(record: Fields): SharedFields {
  const carry = recordOf(record.carry);
  return {
    title: record.title,
    summary: textOf(record.summary ?? record.description),
    rating: record.rating,
    cast: carry.cast ?? record.cast ?? [],
    opening: textOf(carry.opening ?? record.opening) || openingIn(record),
  };
}

/** The fifth step also edits the opening message. Some records have it only there. */
const openingIn = ({ sceneSetup }: Fields): string => textOf(recordOf(sceneSetup).opening);

/** Writes these fields into the record under all of their names. */
export function withSharedFields(record: Fields, { title, summary, rating, cast, opening }: SharedFields): Fields {
  const { sceneSetup, extras } = record;
  return {
    ...record,
    title,
    summary,
    description: summary,
    rating,
    cast,
    opening,
    carry: { ...(isRecord(extras) && { extras }), ...recordOf(record.carry), cast, opening },
    ...(isRecord(sceneSetup) && { sceneSetup: { ...sceneSetup, opening } }),
  };
}

/** Whether a record has more than the simple form asks for. */
export const isAdvanced = ({ premise, castSetup }: Fields): boolean =>
  typeof premise === "string" || isRecord(castSetup);

/**
 * Makes a draft of a stored scenario. Its shared fields are read by the names of the form that saved it last. Rows that
 * neither form has saved have other names for them.
 */
export function draftOfStored(row: Fields): Fields {
  const draft = isRecord(row.creatorDraft) ? row.creatorDraft : {};
  const fields = row.creatorMode === "advanced" ? advancedFormFields(draft) : simpleFormFields(draft);
  const payload = recordOf(row.payload);
  const summary = [fields.summary, payload.scenario_description, row.summary, row.description];
  const opening = [fields.opening, payload.opening_message, row.opening];
  const firstOf = (texts: unknown[]) => texts.map((text) => textOf(text)).find(Boolean) ?? "";
  return withSharedFields(
    { ...draft, id: looseTextOf(row.id) },
    {
      title: currentTitle(fields.title, row),
      summary: firstOf(summary),
      rating: fields.rating ?? row.content_rating,
      cast: isRecord(row.creatorDraft) ? fields.cast : (row.selected ?? []),
      opening: firstOf(opening),
    },
  );
}
