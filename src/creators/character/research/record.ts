import { type Fields, recordOf, textOf, textsOf } from "../../../kit/read";
import { minorAge } from "../../shared/adult-age";
import type { Changes } from "../../shared/changes";
import { asKindOf, asText } from "../../shared/value-kinds";
import { DESCRIPTION, draftPath, SHEET } from "./scope";

/** A value that research has found for a fact (`identity.age`, or `public_description`) and the member has approved. */
export interface Found {
  path: string;
  value: unknown;
}

export interface Provenance {
  source_url: string;
  /** The work that the character comes from. */
  source_name: string;
  references: readonly { title: string; url: string }[];
  /** A sample, not research. */
  demo: boolean;
}

const PLACE = "payload.autofill";
const DESCRIPTION_LIMIT = 2000;

/** What earlier research has noted in the character. */
export const researchOf = (character: Fields): Fields => recordOf(recordOf(character.payload).autofill);

/** What changes in a character when the member accepts these values. Throws an error for a fact that isn't `allowed`. */
export function changesOfResearch(
  character: Fields,
  allowed: readonly string[],
  approved: readonly Found[],
  provenance: Provenance,
  now: Date,
): Changes {
  const other = approved.find(({ path }) => !allowed.includes(path));
  if (other) throw new Error(`Out-of-stage research path rejected: ${other.path}`);
  const older = researchOf(character);
  return approvedChanges(approved, {
    ...researchNote(older, approved, provenance, 25),
    selected_source_url: provenance.source_url || textOf(older.selected_source_url),
    demo: provenance.demo === true,
    reviewed_at: now.toISOString(),
  });
}

/** The same for research of the whole sheet, which skips facts that it doesn't know. */
export function changesOfSheetResearch(
  character: Fields,
  found: readonly Found[],
  provenance: Provenance,
  now: Date,
): Changes {
  const approved = found.filter(({ path }) => SHEET.has(path));
  return approvedChanges(approved, {
    ...researchNote(researchOf(character), approved, provenance, 30),
    is_demo: provenance.demo === true,
    applied_at: now.toISOString(),
  });
}

const researchNote = (
  older: Fields,
  approved: readonly Found[],
  { source_url, source_name, references }: Provenance,
  most: number,
): Fields => ({
  ...older,
  source_url: source_url || textOf(older.source_url),
  source_name: source_name || textOf(older.source_name),
  accepted_paths: [...new Set([...textsOf(older.accepted_paths), ...approved.map(({ path }) => path)])],
  references: Array.isArray(references) ? references.slice(0, most) : (older.references ?? []),
});

function approvedChanges(approved: readonly Found[], research: Fields): Changes {
  if (approved.some(isMinor)) throw new Error("Cannot Autofill an under-18 character.");
  return new Map<string, unknown>([
    ...approved.map(({ path, value }): [string, unknown] => [draftPath(path), valueToStore(path, value)]),
    [PLACE, research],
  ]);
}

export const isMinor = ({ path, value }: Found): boolean =>
  path === "identity.age" && minorAge(asText(value, ", ")) !== null;

/** Sources often name several things in one sentence, where the sheet has a list. */
function valueToStore(path: string, value: unknown): unknown {
  if (path === DESCRIPTION) return String(value).slice(0, DESCRIPTION_LIMIT);
  const { storedAs = "text" } = SHEET.get(path) ?? {};
  return storedAs !== "text" && typeof value === "string" ? asKindOf([], value) : value;
}

/** What changes in a character when the member chooses a source for it. */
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
