import { hasReplaced, withTextOf } from "../../backend/cloud-sync/page-texts";
import { olderPersona } from "../../backend/cloud-sync/resolve-conflict";
import type { PersonaRecord } from "../../backend/transport/persona-row";
import { changesBetween } from "../../creators/shared/changes";
import { isFilled } from "../../creators/shared/same-words";
import { type LocalPersona, readPersona } from "../../device/personas";
import { joinTexts } from "../../kit/composer-draft";
import { valueAt } from "../../kit/field-paths";
import { sameJson } from "../../kit/json";
import { mergeRecords } from "../../kit/merge";
import { type Fields, recordOf, textOf } from "../../kit/read";
import { editableFields, withEdits } from "../persona-record";
import { type Change, pageFields } from "../store/changes";
import type { StoredDraft } from "./drafts";

/**
 * Returns the persona as it was last saved: the account's version, with everything that only this device has. Fields
 * that members change on the persona's own page are taken from this device.
 */
export function latestVersion(here: LocalPersona, account: readonly PersonaRecord[]): LocalPersona {
  const saved = account.find(({ id }) => id === here.id);
  if (!saved) return here;
  const { fields, name, description } = saved;
  // Other apps may change the persona without its time. Then the device's fields that the account lacks were never sent.
  const isSameSave = textOf(fields.updated) === textOf(here.updated);
  const notes = isSameSave ? textOf(here.notes) : latestNotes(here, fields);
  const image = saved.image || (isSameSave ? here.image : "");
  const from = notes === textOf(fields.notes) ? fields : here;
  const merged = isSameSave ? mergeRecords(here, fields) : { ...here, ...fields };
  const latest = { ...merged, name, description, image, ...pageFields(here), pageTexts: here.pageTexts };
  return readPersona({ ...withTextOf(latest, from, "notes"), notes, id: here.id });
}

/** Returns the latest notes. Those from the persona's own page reach the account only with the next save. */
function latestNotes(persona: LocalPersona, saved: Fields): string {
  const [here, elsewhere] = [persona, saved].map(({ notes }) => textOf(notes)) as [string, string];
  if (hasReplaced(persona, saved, "notes")) return here;
  if (hasReplaced(saved, persona, "notes")) return elsewhere;
  if (persona.hasOwnNotes !== true || elsewhere.includes(here || "\0")) return elsewhere;
  return !here || here.includes(elsewhere) ? here : joinTexts(elsewhere, here);
}

/**
 * Whether saving `data` would lose something that was changed elsewhere since the draft was started. `latest` is the
 * version that it replaces. What the draft itself has sent before doesn't count.
 */
export function losesChanges(
  latest: LocalPersona,
  { here, data, draft: { before, tried } }: { here: LocalPersona; data: Fields; draft: StoredDraft },
): boolean {
  const original = withEdits(editableFields(here), recordOf(before));
  const sent = recordOf(tried?.at === latest.updated ? tried?.data : {});
  return [...changesBetween(original, editableFields(latest))].some(
    ([place, value]) => isFilled(value) && ![data, sent].some((each) => sameJson(valueAt(each, place), value)),
  );
}

/** Adds this version as a persona of its own. Repeating this doesn't add it twice. */
export const addCopyOf =
  (version: LocalPersona): Change =>
  (store) => {
    const copy = olderPersona(version);
    const isThere = store.personas.some(({ id }) => id === copy.id);
    return isThere ? store : { ...store, personas: [...store.personas, copy] };
  };
