import type { Backend } from "../../backend/client";
import { answered, confirmedSave, memberOf } from "../../creators/shared/confirmed-save";
import type { Method } from "../../creators/shared/methods";
import {
  type LocalPersona,
  NO_PERSONAS,
  PERSONAS_KEY,
  type PersonaId,
  readPersona,
  readPersonaStore,
} from "../../device/personas";
import { partner } from "../../kit/publish";
import { type Fields, textOf, wordOf } from "../../kit/read";
import { changeJson, type Store } from "../../kit/storage";
import { listPersonas, sendPersona } from "../../service/personas";
import { ageFault, NOT_ADULT } from "../age-faults";
import { changedFrom, inSync, personaOf, stepData, withWords } from "../persona-record";
import { keepSaved } from "../store/changes";
import { type PersonaInProgress, personaInProgress } from "./drafts";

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
  elsewhere: "Your Persona is saved in the account you have just left.",
};

/**
 * Saves to the account first, then on the device, and only then lets the draft go. Answers the persona's id; a failure
 * leaves everything that was entered where it was.
 */
export async function savePersona({ backend, device, work, mode, now }: SaveTools): Promise<PersonaId> {
  const refusal = refusalOf(work.data(), mode);
  if (refusal) throw new Error(refusal);
  const edited = work.edited();
  const created = work.now().sent || now().toISOString();
  // Another device may save the same persona: the later words stand there, as they do in the account.
  const updated = now().toISOString();
  let { data: words } = work.now();

  /** Only the member's own words change a persona that exists, whatever it has become meanwhile. */
  const written = (older?: LocalPersona, id: PersonaId = older?.id || now().getTime(), image = work.picture()) =>
    withSetup(
      personaOf(older ? withWords(stepData(older), words) : inSync(words), { id, image, mode, created, updated }),
    );

  const answer = await confirmedSave({
    ...{ backend, device, kind: "persona", words: WORDS },
    picture: { now: work.picture, change: work.changePicture, owner: work.place || "draft" },
    async known() {
      const { sent, savedAs } = work.now();
      return savedAs || serverId(edited) || (sent ? (await arrived(sent, backend))?.id : null) || null;
    },
    noteSent: (isSent) => void work.note({ sent: isSent ? created : "" }),
    send(id) {
      words = work.now().data;
      return sendPersona(backend, written(edited), id);
    },
  });
  work.note({ savedAs: answer.id, sent: "" });
  return keepOnDevice({ device, work }, answer.id, edited?.id, (older) => written(older, answer.id, answer.image));
}

/**
 * Somebody new whose answer was lost may have arrived all the same. Then she joins the device's personas as if the answer
 * had come, and her draft is over: no other words ever meet her. Answers her id, or null when the account doesn't have her.
 */
export async function findLost(tools: SaveTools): Promise<PersonaId | null> {
  const { backend, work } = tools;
  const { sent } = work.now();
  if (!sent) return null;
  const member = memberOf(tools);
  const found = await arrived(sent, backend);
  if (!member.hasDevice() || work.now().sent !== sent) return null;
  if (found) return keepOnDevice(tools, found.id, undefined, () => found);
  work.note({ sent: "" });
  return null;
}

/** What keeps the draft from being saved, or an empty text. */
export function refusalOf(data: Fields, mode: Method): string {
  if (!textOf(data.name).trim()) return "Add a name before saving.";
  const refusal = ageFault(wordOf(data.age));
  return refusal && mode === "simple" ? NOT_ADULT : refusal;
}

function keepOnDevice(
  { device, work }: Pick<SaveTools, "device" | "work">,
  id: PersonaId,
  before: PersonaId | undefined,
  saved: (older?: LocalPersona) => LocalPersona,
): PersonaId {
  const stored = changeJson(device, PERSONAS_KEY, readPersonaStore, (store) =>
    keepSaved(id, before, saved)(store ?? NO_PERSONAS),
  );
  if (!stored) throw new Error("Your Persona is saved to your account, but this device has no room left to show it.");
  letGo(work, stored.personas.find((persona) => persona.id === id) ?? saved(), device);
  return id;
}

/** Words written while it was saved wait as an unfinished edit. */
function letGo(work: PersonaInProgress, saved: LocalPersona, device: Store): void {
  const { data, mode, step } = work.now();
  const later = changedFrom(saved, data);
  if (mode && later.size > 0) {
    if (work.place === String(saved.id)) return;
    if (!personaInProgress(device, String(saved.id)).enter(later, { mode, step })) return;
  }
  work.discard();
}

/** Copies and samples have whole numbers, which the server never gave out: it learns of them as something new. */
const serverId = (persona?: LocalPersona): string | null => (typeof persona?.id === "string" ? persona.id : null);

const withSetup = (persona: LocalPersona): LocalPersona =>
  partner("assembleRerozoraCreation")?.("persona", persona) ?? persona;

/** The persona that was sent at this moment, when it reached the account although its answer was lost. */
async function arrived(sent: string, backend: SaveTools["backend"]): Promise<(LocalPersona & { id: string }) | null> {
  const personas = await answered(listPersonas(backend), WORDS.unconfirmed);
  const found = personas.find(({ fields }) => fields.created === sent);
  return found ? { ...readPersona({ ...found.fields, image: found.image, name: found.name }), id: found.id } : null;
}
