import type { Backend } from "../../backend/client";
import { pageTexts } from "../../backend/cloud-sync/page-texts";
import { historyOf, timeAfter } from "../../backend/cloud-sync/versions";
import type { PersonaRecord } from "../../backend/transport/persona-row";
import { answered, confirmedSave, memberOf } from "../../creators/shared/confirmed-save";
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
import { changedFrom, inSync, personaOf, stepData, withTexts } from "../persona-record";
import { keepSaved, pageFields } from "../store/changes";
import { type PersonaInProgress, personaInProgress } from "./drafts";
import { hasAllOf, latestOf, withVersion } from "./saved-elsewhere";

export interface SaveTools {
  backend: Pick<Backend, "uploadImage" | "saveCreation" | "user" | "edge">;
  device: Store;
  /** The member may go on writing while it is saved. */
  work: PersonaInProgress;
  mode: Method;
  now(): Date;
}

const WORDS = {
  unconfirmed: "The server did not confirm your Persona.",
  elsewhere: "Your Persona was saved to the account you just left.",
};

const NO_ROOM =
  "This Persona was also changed on another device, and this one doesn’t have enough space to keep both versions.";

/**
 * Saves to the account first, then on the device, and only then lets the draft go. Returns the persona's id; a failure
 * leaves everything that was entered where it was.
 */
export async function savePersona({ backend, device, work, mode, now }: SaveTools): Promise<PersonaId> {
  const refusal = refusalOf(work.data(), mode);
  if (refusal) throw new Error(refusal);
  const edited = work.edited();
  const created = work.now().sent || now().toISOString();
  let { data: words } = work.now();
  let account: readonly PersonaRecord[] = [];
  /** The id that the account has for the persona, also when the answer was lost. */
  let savedId: string | null = null;
  let updated = now().toISOString();

  /** The persona as saved last, here or elsewhere; undefined for somebody new. */
  const latestVersion = (here?: LocalPersona): LocalPersona | undefined =>
    here || savedId ? latestOf(readPersona({ ...here, id: savedId ?? here?.id }), account) : undefined;

  /** Only the member's own words change a persona that exists, whatever it has become meanwhile, here or elsewhere. */
  function written(older = edited, given: { id?: PersonaId; image?: string } = {}): LocalPersona {
    const latest = latestVersion(older);
    const data = latest ? withTexts(stepData(latest), words) : inSync(words);
    const persona = personaOf(data, {
      id: older?.id || now().getTime(),
      image: work.chosenPicture() ?? latest?.image ?? work.picture(),
      mode,
      created,
      updated,
      ...given,
    });
    if (!latest) return withSetup(persona);
    const over = historyOf(older ?? latest, latest);
    const saved = { ...persona, ...pageFields(older), hasOwnNotes: undefined, over };
    return withSetup({ ...saved, pageTexts: pageTexts(latest, saved, updated) });
  }

  /** Before its place is taken. False when the device has no room for it. */
  function keepOther(here: LocalPersona, { name, image }: LocalPersona): boolean {
    const latest = latestVersion(here) ?? here;
    const data = { ...withTexts(stepData(latest), words), name, image };
    if (hasAllOf(latest, { here, data, draft: work.now() })) return true;
    const beside = (store: PersonaStore | null) => withVersion(latest)(store ?? NO_PERSONAS);
    return changeJson(device, PERSONAS_KEY, readPersonaStore, beside) !== null;
  }

  const answer = await confirmedSave({
    backend,
    device,
    kind: "persona",
    words: WORDS,
    picture: { now: work.picture, change: work.changePicture, owner: work.place || "draft" },
    async known() {
      const { sent, savedAs } = work.now();
      const id = savedAs || serverId(edited);
      if (!id && !sent) return null;
      account = await answered(listPersonas(backend), WORDS.unconfirmed);
      savedId = id || sentAt(sent, account)?.id || null;
      updated = timeAfter(textOf(latestVersion(edited)?.updated));
      return savedId;
    },
    noteSent: (isSent) => void work.note({ sent: isSent ? created : "" }),
    send(id) {
      words = work.now().data;
      const persona = written();
      if (edited && !keepOther(edited, persona)) throw new Error(NO_ROOM);
      work.note({ tried: { at: updated, data: { ...words, image: persona.image } } });
      // By the moment of being sent whoever is new to the account is found again, however many answers are lost.
      return sendPersona(backend, serverId(edited) ? persona : { ...persona, created }, id);
    },
  });
  work.note({ savedAs: answer.id, sent: "" });
  return keepOnDevice({ device, work }, answer.id, edited?.id, (older) => written(older, answer));
}

/**
 * Somebody new whose answer was lost may have arrived all the same. Then she joins the device's personas as if the
 * answer had come, and her draft is over: no other words ever meet her. Returns her id, or null when the account
 * doesn't have her.
 */
export async function findLost(tools: SaveTools): Promise<PersonaId | null> {
  const { backend, work } = tools;
  const { sent } = work.now();
  if (!sent) return null;
  const member = memberOf(tools);
  const found = sentAt(sent, await answered(listPersonas(backend), WORDS.unconfirmed));
  if (!member.hasDevice() || work.now().sent !== sent) return null;
  if (found) {
    const { id } = found;
    const arrived = (older?: LocalPersona) => latestOf(readPersona({ ...older, id }), [found]);
    return keepOnDevice(tools, id, work.edited()?.id, arrived, arrived());
  }
  work.note({ sent: "" });
  return null;
}

/** What keeps the draft from being saved, or an empty text. */
export function refusalOf(data: Fields, mode: Method): string {
  if (!textOf(data.name).trim()) return "Add a name before saving.";
  const refusal = ageFault(looseTextOf(data.age));
  return refusal && mode === "simple" ? NOT_ADULT : refusal;
}

function keepOnDevice(
  { device, work }: Pick<SaveTools, "device" | "work">,
  id: PersonaId,
  before: PersonaId | undefined,
  saved: (older?: LocalPersona) => LocalPersona,
  sent?: LocalPersona,
): PersonaId {
  const stored = changeJson(device, PERSONAS_KEY, readPersonaStore, (store) =>
    keepSaved(id, before, saved)(store ?? NO_PERSONAS),
  );
  if (!stored)
    throw new Error("Your Persona is saved to your account, but this device doesn’t have enough space to show it.");
  endDraft(work, stored.personas.find((persona) => persona.id === id) ?? saved(), device, sent);
  return id;
}

/**
 * What was changed while it was saved waits as an unfinished edit. What is saved now may say more than was `sent`:
 * notes from the persona's page have joined it.
 */
function endDraft(work: PersonaInProgress, saved: LocalPersona, device: Store, sent = saved): void {
  const { data, mode, step, before, tried } = work.now();
  // The space that a phone's keyboard puts behind a name isn't saved.
  const later = changedFrom(sent, { ...data, name: textOf(data.name).trim() || saved.name });
  const picture = work.picture();
  // What was found later may have arrived before its picture was chosen, which has its address by then.
  const isNewPicture = isPictureData(picture) || (sent !== saved && picture !== "" && picture !== sent.image);
  const own = personaInProgress(device, String(saved.id));
  // Two edits can turn out to be of one persona. Then each keeps its words.
  const staysApart = own.place === work.place || (work.place !== "" && own.now().mode !== "");
  const edit = staysApart ? work : own;
  if (staysApart) work.discard();
  if (mode && (later.size > 0 || isNewPicture)) {
    // The member has written that over their own words, and not over what has come from another device with the answer.
    const seen = withTexts(recordOf(before), recordOf(tried?.data));
    edit.note(Object.fromEntries([...later.keys()].map((place) => [`before.${place}`, valueAt(seen, place) ?? null])));
    const isKept = edit.enter(later, { mode, step }) && (!isNewPicture || edit.changePicture(picture));
    if (!isKept) return;
  }
  if (!staysApart) work.discard();
}

/** Copies and samples have whole numbers, which the server never gave out: it learns of them as something new. */
const serverId = (persona?: LocalPersona): string | null => (typeof persona?.id === "string" ? persona.id : null);

const withSetup = (persona: LocalPersona): LocalPersona =>
  findPublished("assembleRerozoraCreation")?.("persona", persona) ?? persona;

/** The persona that was sent at this moment, when it reached the account although its answer was lost. */
const sentAt = (sent: unknown, account: readonly PersonaRecord[]): PersonaRecord | undefined =>
  account.find(({ fields }) => fields.created === sent);
