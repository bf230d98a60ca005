import type { Backend } from "../../backend/client";
import { updatePageTexts } from "../../backend/cloud-sync/page-texts";
import { historyOf, timeAfter } from "../../backend/cloud-sync/versions";
import type { PersonaRecord } from "../../backend/transport/persona-row";
import { confirmedSave, explainLostAnswer, memberOf } from "../../creators/shared/confirmed-save";
import type { Method } from "../../creators/shared/methods";
import {
  type LocalPersona,
  NO_PERSONAS,
  PERSONAS_KEY,
  type PersonaId,
  type PersonaStore,
  readPersona,
  readPersonaStore,
} from "../../device/personas";
import { isPictureData } from "../../kit/address";
import { valueAt } from "../../kit/field-paths";
import { findPublished } from "../../kit/publish";
import { type Fields, looseTextOf, recordOf, textOf } from "../../kit/read";
import { changeJson, type Store } from "../../kit/storage";
import { listPersonas, sendPersona } from "../../service/personas";
import { ageFault, NOT_ADULT } from "../age-faults";
import { alignFacts, changedFrom, personaOf, stepData, withEdits } from "../persona-record";
import { keepSaved, pageFields } from "../store/changes";
import { draftAt, type PersonaDraft } from "./drafts";
import { addCopyOf, latestVersion, losesChanges } from "./merge-versions";

/*
 * A persona's own page saves single fields, such as its notes, while an edit of the same persona is open, so a save
 * merges the fields that were changed into the latest version. Drafts of characters and scenarios are only saved as a
 * whole, and when two devices have changed one, both versions are kept.
 */

export interface SaveTools {
  backend: Pick<Backend, "uploadImage" | "saveCreation" | "user" | "edge">;
  device: Store;
  /** The member may change the draft while it is being saved. */
  draft: PersonaDraft;
  mode: Method;
  now(): Date;
}

const MESSAGES = {
  unconfirmed: "The server did not confirm your Persona.",
  elsewhere: "Your Persona was saved to the account you just left.",
};

const NO_ROOM =
  "This Persona was also changed on another device, and this one doesn’t have enough space to keep both versions.";

/**
 * Saves the draft to the account, then on the device, and returns the persona's id. After a failure, the draft is still
 * there.
 */
export async function savePersona({ backend, device, draft, mode, now }: SaveTools): Promise<PersonaId> {
  const refusal = refusalOf(draft.data(), mode);
  if (refusal) throw new Error(refusal);
  const edited = draft.edited();
  const created = draft.now().sent || now().toISOString();
  let { data: changes } = draft.now();
  let account: readonly PersonaRecord[] = [];
  /** The persona's id in the account, even if the answer to its first save was lost. */
  let savedId: string | null = null;
  let updated = now().toISOString();

  /** Returns the persona as it was last saved on any device. Undefined for a new one. */
  const savedVersion = (here?: LocalPersona): LocalPersona | undefined =>
    here || savedId ? latestVersion(readPersona({ ...here, id: savedId ?? here?.id }), account) : undefined;

  /** Returns the persona with the member's changes. Everything else is as it was last saved. */
  function changedPersona(here = edited, given: { id?: PersonaId; image?: string } = {}): LocalPersona {
    const latest = savedVersion(here);
    const data = latest ? withEdits(stepData(latest), changes) : alignFacts(changes);
    const persona = personaOf(data, {
      id: here?.id || now().getTime(),
      image: draft.chosenPicture() ?? latest?.image ?? draft.picture(),
      mode,
      created,
      updated,
      ...given,
    });
    if (!latest) return withSetup(persona);
    const over = historyOf(here ?? latest, latest);
    const saved = { ...persona, ...pageFields(here), hasOwnNotes: undefined, over };
    return withSetup({ ...saved, pageTexts: updatePageTexts(latest, saved, updated) });
  }

  /**
   * Keeps a copy of the version that is about to be replaced, if the save would lose changes from elsewhere. Returns
   * false if the device has no room for it.
   */
  function keepReplaced(here: LocalPersona, { name, image }: LocalPersona): boolean {
    const latest = savedVersion(here) ?? here;
    const data = { ...withEdits(stepData(latest), changes), name, image };
    if (!losesChanges(latest, { here, data, draft: draft.now() })) return true;
    const withCopy = (store: PersonaStore | null) => addCopyOf(latest)(store ?? NO_PERSONAS);
    return changeJson(device, PERSONAS_KEY, readPersonaStore, withCopy) !== null;
  }

  const answer = await confirmedSave({
    backend,
    device,
    kind: "persona",
    messages: MESSAGES,
    picture: { now: draft.picture, change: draft.changePicture, owner: draft.place || "draft" },
    async known() {
      const { sent, savedAs } = draft.now();
      const id = savedAs || serverId(edited);
      if (!id && !sent) return null;
      account = await explainLostAnswer(listPersonas(backend), MESSAGES.unconfirmed);
      savedId = id || sentAt(sent, account)?.id || null;
      updated = timeAfter(textOf(savedVersion(edited)?.updated));
      return savedId;
    },
    noteSent: (isSent) => void draft.update({ sent: isSent ? created : "" }),
    send(id) {
      changes = draft.now().data;
      const persona = changedPersona();
      if (edited && !keepReplaced(edited, persona)) throw new Error(NO_ROOM);
      draft.update({ tried: { at: updated, data: { ...changes, image: persona.image } } });
      // If the answer is lost, a persona that is new to the account is found by the time at which it was first sent.
      return sendPersona(backend, serverId(edited) ? persona : { ...persona, created }, id);
    },
  });
  draft.update({ savedAs: answer.id, sent: "" });
  return storeOnDevice({ device, draft }, answer.id, edited?.id, (here) => changedPersona(here, answer));
}

/**
 * Checks whether a new persona that was sent without an answer is in the account. If so, stores it on the device, ends
 * its draft and returns its id. Otherwise returns null.
 */
export async function findUnconfirmedSave(tools: SaveTools): Promise<PersonaId | null> {
  const { backend, draft } = tools;
  const { sent } = draft.now();
  if (!sent) return null;
  const member = memberOf(tools);
  const found = sentAt(sent, await explainLostAnswer(listPersonas(backend), MESSAGES.unconfirmed));
  if (!member.hasDevice() || draft.now().sent !== sent) return null;
  if (found) {
    const { id } = found;
    const saved = (here?: LocalPersona) => latestVersion(readPersona({ ...here, id }), [found]);
    return storeOnDevice(tools, id, draft.edited()?.id, saved, saved());
  }
  draft.update({ sent: "" });
  return null;
}

/** Returns why the draft can't be saved. Empty if it can. */
export function refusalOf(data: Fields, mode: Method): string {
  if (!textOf(data.name).trim()) return "Add a name before saving.";
  const refusal = ageFault(looseTextOf(data.age));
  return refusal && mode === "simple" ? NOT_ADULT : refusal;
}

function storeOnDevice(
  { device, draft }: Pick<SaveTools, "device" | "draft">,
  id: PersonaId,
  before: PersonaId | undefined,
  saved: (here?: LocalPersona) => LocalPersona,
  sent?: LocalPersona,
): PersonaId {
  const stored = changeJson(device, PERSONAS_KEY, readPersonaStore, (store) =>
    keepSaved(id, before, saved)(store ?? NO_PERSONAS),
  );
  if (!stored)
    throw new Error("Your Persona is saved to your account, but this device doesn’t have enough space to show it.");
  endDraft(draft, stored.personas.find((persona) => persona.id === id) ?? saved(), device, sent);
  return id;
}

/**
 * Removes the draft. Changes that the member made during the save become an edit of the saved persona. `saved` may have
 * more than was `sent`, such as notes from the persona's page.
 */
function endDraft(draft: PersonaDraft, saved: LocalPersona, device: Store, sent = saved): void {
  const { data, mode, step, before, tried } = draft.now();
  // Phone keyboards put a space behind a name, which isn't saved.
  const later = changedFrom(sent, { ...data, name: textOf(data.name).trim() || saved.name });
  const picture = draft.picture();
  // The member may have chosen a picture after the unconfirmed save, and a second attempt may have uploaded it.
  const isNewPicture = isPictureData(picture) || (sent !== saved && picture !== "" && picture !== sent.image);
  const own = draftAt(device, String(saved.id));
  // If the persona already has another edit, the changes stay at this draft's place, so that neither replaces the other.
  const staysHere = own.place === draft.place || (draft.place !== "" && own.now().mode !== "");
  const edit = staysHere ? draft : own;
  if (staysHere) draft.discard();
  if (mode && (later.size > 0 || isNewPicture)) {
    // The member saw their own earlier text in these fields, not what the save has merged in from other devices.
    const seen = withEdits(recordOf(before), recordOf(tried?.data));
    edit.update(
      Object.fromEntries([...later.keys()].map((place) => [`before.${place}`, valueAt(seen, place) ?? null])),
    );
    const isKept = edit.enter(later, { mode, step }) && (!isNewPicture || edit.changePicture(picture));
    if (!isKept) return;
  }
  if (!staysHere) draft.discard();
}

/** Returns the persona's id in the account. Copies and samples have a number instead, and are new to the account. */
const serverId = (persona?: LocalPersona): string | null => (typeof persona?.id === "string" ? persona.id : null);

const withSetup = (persona: LocalPersona): LocalPersona =>
  findPublished("assembleRerozoraCreation")?.("persona", persona) ?? persona;

/** Finds the persona that was first sent at this time. */
const sentAt = (sent: unknown, account: readonly PersonaRecord[]): PersonaRecord | undefined =>
  account.find(({ fields }) => fields.created === sent);
