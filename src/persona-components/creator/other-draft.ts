import { keepRecoveryCopy } from "../../backend/recovery-copies";
import { OWNER_KEY } from "../../backend/transport/account-data";
import { readJson, type Store } from "../../kit/storage";
import { DRAFT_KEY, type PersonaCreatorDraft, readDraft } from "./draft";

/**
 * The creator writes one draft at a time. A second one waits here: somebody half written while another persona is
 * edited, or what a second tab was writing.
 */
const OTHER_KEY = `${DRAFT_KEY}.other`;

export const otherDraft = (device: Store): PersonaCreatorDraft => readJson(device, OTHER_KEY, readDraft);

/** Lets a draft wait that is about to give way. An untouched one isn't worth it. */
export function letWait(device: Store, draft: PersonaCreatorDraft): void {
  if (draft.changed.length === 0) return;
  const older = otherDraft(device);
  const isSomebodyElse = older.personaId === undefined && older.data.name !== draft.data.name;
  if (older.changed.length > 0 && isSomebodyElse) {
    keepRecoveryCopy(device, device.read(OWNER_KEY) ?? "", DRAFT_KEY, JSON.stringify(older));
  }
  device.write(OTHER_KEY, JSON.stringify(draft));
}

/** The waiting draft, which from now on is the one that is written. */
export function takeOther(device: Store, current: PersonaCreatorDraft): PersonaCreatorDraft {
  const taken = otherDraft(device);
  device.remove(OTHER_KEY);
  letWait(device, current);
  return taken;
}
