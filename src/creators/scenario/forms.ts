import { type Fields, isRecord, looseTextOf, recordOf, textOf } from "../../kit/read";
import { currentTitle } from "../shared/renamed";

/**
 * A scenario can be written in two forms. They share these five fields but store them under different names. A record
 * that was edited in both forms has each field under both names.
 */
export interface CommonFacts {
  title: unknown;
  summary: string;
  rating: unknown;
  cast: unknown;
  opening: string;
}

/** Reads them by the simple form's names. */
export function simpleFacts(record: Fields): CommonFacts {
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
export function wholeFacts(record: Fields): CommonFacts {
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
export function withFacts(record: Fields, { title, summary, rating, cast, opening }: CommonFacts): Fields {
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
export const isWhole = ({ premise, castSetup }: Fields): boolean => typeof premise === "string" || isRecord(castSetup);

/**
 * Makes a draft of a stored scenario. Its shared fields are read by the names of the form that saved it last. Rows that
 * neither form has saved have other names for them.
 */
export function draftOfStored(row: Fields): Fields {
  const draft = isRecord(row.creatorDraft) ? row.creatorDraft : {};
  const facts = row.creatorMode === "advanced" ? wholeFacts(draft) : simpleFacts(draft);
  const payload = recordOf(row.payload);
  const summary = [facts.summary, payload.scenario_description, row.summary, row.description];
  const opening = [facts.opening, payload.opening_message, row.opening];
  const firstOf = (texts: unknown[]) => texts.map((text) => textOf(text)).find(Boolean) ?? "";
  return withFacts(
    { ...draft, id: looseTextOf(row.id) },
    {
      title: currentTitle(facts.title, row),
      summary: firstOf(summary),
      rating: facts.rating ?? row.content_rating,
      cast: isRecord(row.creatorDraft) ? facts.cast : (row.selected ?? []),
      opening: firstOf(opening),
    },
  );
}
