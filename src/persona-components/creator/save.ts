import { wasRefused } from "../../account/refused";
import type { Backend } from "../../backend/client";
import { OWNER_KEY } from "../../backend/transport/account-data";
import { changesBetween } from "../../creators/shared/changes";
import { isPictureData } from "../../kit/address";
import { partner } from "../../kit/publish";
import { type Fields, textOf, wordOf } from "../../kit/read";
import { changeJson, type Store } from "../../kit/storage";
import { listPersonas, sendPersona } from "../../service/personas";
import { ageFault, NOT_ADULT } from "../age-faults";
import { inSync, personaOf, stepData, withWords } from "../persona-record";
import { keepSaved } from "../store/changes";
import {
  type LocalPersona,
  NO_PERSONAS,
  PERSONAS_KEY,
  type PersonaId,
  readPersona,
  readPersonaStore,
} from "../store/personas";
import { type PersonaInProgress, personaInProgress } from "./drafts";
import type { Method } from "./routes";

export interface SaveTools {
  backend: Pick<Backend, "uploadImage" | "saveCreation" | "user" | "edge">;
  device: Store;
  /** The member may go on writing while it is saved. */
  work: PersonaInProgress;
  mode: Method;
  now(): Date;
}

const NOT_CONFIRMED = "The server did not confirm your Persona.";

/**
 * Saves to the account first, then on the device, and only then lets the draft go. Answers the persona's id; a failure
 * leaves everything that was entered where it was.
 */
export async function savePersona(tools: SaveTools): Promise<PersonaId> {
  const { backend, work, mode, now } = tools;
  const refusal = refusalOf(work.data(), mode);
  if (refusal) throw new Error(refusal);
  const member = memberOf(tools);
  await uploadPicture(tools, member);

  const edited = work.edited();
  const { data: words, sent, savedAs } = work.now();
  const created = sent || now().toISOString();
  const known = savedAs || serverId(edited) || (sent ? (await arrived(sent, backend))?.id : null) || null;
  // What one member wrote never gets into the account of the next.
  if (!member.isHere()) throw new Error("Your account changed. Please sign in again.");
  if (known === null) work.note({ sent: created });

  /** Only the member's own words change a persona that exists, whatever it has become meanwhile. */
  const written = (older?: LocalPersona, id: PersonaId = older?.id ?? now().getTime(), image = work.picture()) =>
    withSetup(personaOf(older ? withWords(stepData(older), words) : inSync(words), { id, image, mode, created }));
  const answer = await sendPersona(backend, written(edited), known).catch((failure: unknown) => {
    if (wasRefused(failure) && member.hasDevice()) work.note({ sent: "" });
    return unanswered(failure);
  });
  if (!answer.id) throw new Error(NOT_CONFIRMED);
  if (!member.hasDevice()) throw new Error("Your Persona is saved in the account you have just left.");
  work.note({ savedAs: answer.id, sent: "" });
  return keepOnDevice(tools, answer.id, edited?.id, (older) => written(older, answer.id, answer.image));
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
  { device, work }: SaveTools,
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
  const later = changesBetween(stepData(saved), data);
  if (mode && later.size > 0) {
    if (work.place === String(saved.id)) return;
    if (!personaInProgress(device, String(saved.id)).enter(later, { mode, step })) return;
  }
  work.discard();
}

/** Copies and samples have whole numbers, which the server never gave out: it learns of them as something new. */
const serverId = (persona?: LocalPersona): string | null => (typeof persona?.id === "string" ? persona.id : null);

/** From here on the draft holds the picture's address; its data never gets into a record. */
async function uploadPicture({ backend, work }: SaveTools, member: Member): Promise<void> {
  const picture = work.picture();
  if (!isPictureData(picture)) return;
  const address = await backend.uploadImage(picture, "persona", work.place || "draft").catch(unanswered);
  if (member.hasDevice() && work.picture() === picture) work.changePicture(address);
}

const withSetup = (persona: LocalPersona): LocalPersona =>
  partner("assembleRerozoraCreation")?.("persona", persona) ?? persona;

/** The persona that was sent at this moment, when it reached the account although its answer was lost. */
async function arrived(sent: string, backend: SaveTools["backend"]): Promise<(LocalPersona & { id: string }) | null> {
  const personas = await listPersonas(backend).catch(unanswered);
  const found = personas.find(({ fields }) => fields.created === sent);
  return found ? { ...readPersona({ ...found.fields, image: found.image, name: found.name }), id: found.id } : null;
}

interface Member {
  isHere(): boolean;
  /** Another tab may have signed somebody else in, and what lies on the device is theirs. */
  hasDevice(): boolean;
}

function memberOf({ backend, device }: SaveTools): Member {
  const member = backend.user()?.id ?? "";
  const isHere = () => (backend.user()?.id ?? "") === member;
  return { isHere, hasDevice: () => isHere() && (device.read(OWNER_KEY) ?? "") === member };
}

/** The browser's own words for a lost connection say nothing to a member. */
function unanswered(failure: unknown): never {
  throw failure instanceof TypeError ? new Error(NOT_CONFIRMED, { cause: failure }) : failure;
}
