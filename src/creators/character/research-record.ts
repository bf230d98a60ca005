import { type Fields, recordOf, textOf, textsOf } from "../../kit/read";
import type { Changes } from "../shared/changes";

/** A value that research has found for a fact (`identity.age`, or `public_description`) and the member has approved. */
export interface Found {
  path: string;
  value: unknown;
}

export interface Provenance {
  source_url: string;
  source_name: string;
  references: readonly { title: string; url: string }[];
  /** A sample, not research. */
  demo: boolean;
}

const PLACE = "payload.autofill";
const REFERENCES = 25;
const DESCRIPTION_LIMIT = 2000;

/** What a character has of earlier research. */
export const researchOf = (character: Fields): Fields => recordOf(recordOf(character.payload).autofill);

/** What changes in a character that takes over these values. Only `allowed` facts can. */
export function changesOfResearch(
  character: Fields,
  allowed: readonly string[],
  approved: readonly Found[],
  { source_url, source_name, references, demo }: Provenance,
  now: Date,
): Changes {
  const older = researchOf(character);
  const other = approved.find(({ path }) => !allowed.includes(path));
  if (other) throw new Error(`Out-of-stage research path rejected: ${other.path}`);
  return new Map<string, unknown>([
    ...approved.map(({ path, value }): [string, unknown] =>
      path === "public_description"
        ? ["description", String(value).slice(0, DESCRIPTION_LIMIT)]
        : [`fields.${path}`, value],
    ),
    [
      PLACE,
      {
        ...older,
        source_url: source_url || textOf(older.source_url),
        source_name: source_name || textOf(older.source_name),
        selected_source_url: source_url || textOf(older.selected_source_url),
        demo: demo === true,
        reviewed_at: now.toISOString(),
        accepted_paths: [...new Set([...textsOf(older.accepted_paths), ...approved.map(({ path }) => path)])],
        references: Array.isArray(references) ? references.slice(0, REFERENCES) : (older.references ?? []),
      },
    ],
  ]);
}

/** What changes when the member has chosen where to research. */
export const changesOfSource = (character: Fields, address: string, sourceName: string): Changes =>
  new Map([
    [
      PLACE,
      {
        ...researchOf(character),
        selected_source_url: address,
        source_url: address,
        source_name: sourceName || textOf(character.source_name) || "Original",
      },
    ],
  ]);
