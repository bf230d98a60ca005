import { olderPersona } from "../../backend/cloud-sync/collision";
import { isOver, withTextOf } from "../../backend/cloud-sync/page-texts";
import type { PersonaRecord } from "../../backend/transport/persona-row";
import { changesBetween } from "../../creators/shared/changes";
import { isFilled } from "../../creators/shared/same-words";
import { type LocalPersona, readPersona } from "../../device/personas";
import { joinTexts } from "../../kit/composer-draft";
import { valueAt } from "../../kit/field-paths";
import { sameJson } from "../../kit/json";
import { mergeRecords } from "../../kit/merge";
import { type Fields, recordOf, textOf } from "../../kit/read";
import { editableFields, withTexts } from "../persona-record";
import { type Change, pageFields } from "../store/changes";
import type { PersonaDraft } from "./drafts";

/**
 * The persona as it was last saved: as the account has it, with what only this device knows. What its own page keeps of
 * it is this device's.
 */
export function latestOf(here: LocalPersona, account: readonly PersonaRecord[]): LocalPersona {
  const saved = account.find(({ id }) => id === here.id);
  if (!saved) return here;
  const { fields, name, description } = saved;
  // Another app may have changed the persona and left the time. What this device has besides was never sent.
  const isSameSave = textOf(fields.updated) === textOf(here.updated);
  const notes = isSameSave ? textOf(here.notes) : notesOf(here, fields);
  const image = saved.image || (isSameSave ? here.image : "");
  const from = notes === textOf(fields.notes) ? fields : here;
  const told = isSameSave ? mergeRecords(here, fields) : { ...here, ...fields };
  const latest = { ...told, name, description, image, ...pageFields(here), pageTexts: here.pageTexts };
  return readPersona({ ...withTextOf(latest, from, "notes"), notes, id: here.id });
}

/** Notes that were written on the persona's own page were never sent. */
function notesOf(persona: LocalPersona, saved: Fields): string {
  const [here, elsewhere] = [persona, saved].map(({ notes }) => textOf(notes)) as [string, string];
  if (isOver(persona, saved, "notes")) return here;
  if (isOver(saved, persona, "notes")) return elsewhere;
  if (persona.hasOwnNotes !== true || elsewhere.includes(here || "\0")) return elsewhere;
  return !here || here.includes(elsewhere) ? here : joinTexts(elsewhere, here);
}

/**
 * Whether everything that was changed elsewhere since the draft was begun stands in what is saved now. What this draft
 * has sent itself was not.
 */
export function hasAllOf(
  latest: LocalPersona,
  { here, data, draft: { before, tried } }: { here: LocalPersona; data: Fields; draft: PersonaDraft },
): boolean {
  const began = withTexts(editableFields(here), recordOf(before));
  const own = tried?.at === latest.updated ? tried?.data : {};
  return [...changesBetween(began, editableFields(latest))].every(
    ([place, value]) => !isFilled(value) || [data, recordOf(own)].some((each) => sameJson(valueAt(each, place), value)),
  );
}

/**
 * The personas with this version beside the others, once, however often it is tried: both devices have changed the same
 * words, and those that are saved now take their place in the account.
 */
export const withVersion =
  (version: LocalPersona): Change =>
  (store) => {
    const beside = olderPersona(version);
    const isThere = store.personas.some(({ id }) => id === beside.id);
    return isThere ? store : { ...store, personas: [...store.personas, beside] };
  };
