import type { PersonaRecord } from "../../backend/transport/persona-row";
import { changesBetween } from "../../creators/shared/changes";
import { versionsBefore } from "../../creators/shared/versions";
import { type LocalPersona, readPersona } from "../../device/personas";
import { sameJson } from "../../kit/json";
import { valueAt } from "../../kit/places";
import { type Fields, textOf } from "../../kit/read";
import { stepData } from "../persona-record";
import { keptOf } from "../store/changes";

/**
 * The persona as it was last saved: as the account has it where another device has saved it since, else as it is here. What
 * its own page keeps of it is this device's.
 */
export function latestOf(here: LocalPersona, account: readonly PersonaRecord[]): LocalPersona {
  const saved = account.find(({ id }) => id === here.id);
  if (!saved || textOf(saved.fields.updated) === textOf(here.updated)) return here;
  const { fields, name, description, image } = saved;
  // That page doesn't send its notes, so the longer ones may be either's.
  const notes = textOf(here.notes).includes(textOf(fields.notes)) ? here.notes : fields.notes;
  return readPersona({ ...here, ...fields, name, description, image, notes, ...keptOf(here), id: here.id });
}

/**
 * Which versions this one takes in (`over`), so that nobody keeps them beside it. Where both have changed the same words,
 * the other one has some of its own.
 */
export function savedOver(latest: LocalPersona, here: LocalPersona, data: Fields): string[] {
  const [known, saved] = [here, latest].map(({ over, updated }) => ({ over, at: textOf(updated) }));
  const changes = [...changesBetween(stepData(here), stepData(latest))];
  const isAllThere = changes.every(([place, value]) => sameJson(valueAt(data, place), value));
  return versionsBefore(...(known ? [known] : []), ...(saved && isAllThere ? [saved] : []));
}
