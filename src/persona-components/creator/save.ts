import type { Backend } from "../../backend/client";
import { OWNER_KEY } from "../../backend/transport/account-data";
import { isPictureData } from "../../kit/address";
import { partner } from "../../kit/publish";
import { recordOf, recordsOf, textOf, wordOf } from "../../kit/read";
import { changeJson, type Store } from "../../kit/storage";
import { keepSaved } from "../store/changes";
import { type LocalPersona, NO_PERSONAS, PERSONAS_KEY, type PersonaId, readPersonaStore } from "../store/personas";
import { type PersonaCreatorDraft, withPicture } from "./draft";
import { personaOf, refusalOf } from "./record";

export interface SaveTools {
  backend: Pick<Backend, "uploadImage" | "saveCreation" | "user" | "edge">;
  device: Store;
  /** The draft as it is now: the member may go on writing while it is saved. */
  current(): PersonaCreatorDraft;
  /** Notes in the draft what a second attempt needn't repeat. */
  note(change: (draft: PersonaCreatorDraft) => PersonaCreatorDraft): void;
  /** Takes the saved draft off the device. */
  forget(): void;
  now(): Date;
}

const NOT_CONFIRMED = "The server did not confirm your Persona.";

/**
 * Saves to the account first, then on the device, and only then lets the draft go. Answers the persona's id; a failure
 * leaves everything that was entered where it was.
 */
export async function savePersona(tools: SaveTools): Promise<PersonaId> {
  const { backend, device, now, current, note, forget } = tools;
  const refusal = refusalOf(current());
  if (refusal) throw new Error(refusal);
  const member = backend.user()?.id;
  const isHere = () => backend.user()?.id === member;
  await uploadPicture(tools);

  const draft = current();
  const before = draft.personaId ?? null;
  const replaced = draft.replaces ?? before;
  const persona = personaOf(draft, before ?? now().getTime(), draft.sent ? new Date(draft.sent) : now());
  const known = isServerId(before) ? before : draft.sent ? await arrived(draft.sent, backend) : null;
  // What one member wrote never gets into the account of the next.
  if (!isHere()) throw new Error("Your account changed. Please sign in again.");
  if (known === null) note((later) => ({ ...later, sent: textOf(persona.created) }));
  const { id, image } = await confirmed(persona, known, backend);
  note(({ sent: _, ...later }) => ({ ...later, personaId: id, ...(replaced === null ? {} : { replaces: replaced }) }));

  // Another tab may have signed somebody else in, and the list on the device is theirs.
  const isTheirs = isHere() && device.read(OWNER_KEY) === member;
  if (!isTheirs) throw new Error("Your Persona is saved in the account you have just left.");
  const saved = withSetup({ ...persona, id, image });
  const stored = changeJson(device, PERSONAS_KEY, readPersonaStore, (store) =>
    keepSaved(saved, replaced)(store ?? NO_PERSONAS),
  );
  if (!stored) throw new Error("Your Persona is saved to your account, but this device has no room left to show it.");
  // Words written meanwhile wait as an unfinished edit.
  if (current().data === draft.data) forget();
  return id;
}

/** Copies and samples have whole numbers, which the server never gave out: it learns of them as something new. */
const isServerId = (id: PersonaId | null): id is string => typeof id === "string";

/** From here on the draft holds the picture's address; its data never gets into a record. */
async function uploadPicture({ backend, current, note }: SaveTools): Promise<void> {
  const { data, personaId } = current();
  if (!isPictureData(data.image)) return;
  const uploading = backend.uploadImage(textOf(data.image), "persona", String(personaId ?? "draft"));
  const address = await uploading.catch(unanswered);
  note((later) => (later.data.image === data.image ? withPicture(later, address) : later));
}

const withSetup = (persona: LocalPersona): LocalPersona =>
  partner("assembleRerozoraCreation")?.("persona", persona) ?? persona;

/** The id of a new persona that reached the account although its answer was lost. */
async function arrived(sent: string, { edge }: SaveTools["backend"]): Promise<string | null> {
  const personas = recordsOf(await edge("zeduzururizi-core", "list_personas").catch(unanswered));
  return wordOf(personas.find(({ profile }) => recordOf(profile).created === sent)?.id) || null;
}

/** The browser's own words for a lost connection say nothing to a member. */
function unanswered(failure: unknown): never {
  throw failure instanceof TypeError ? new Error(NOT_CONFIRMED, { cause: failure }) : failure;
}

async function confirmed(persona: LocalPersona, known: string | null, backend: SaveTools["backend"]) {
  const saving = backend.saveCreation({
    kind: "persona",
    ...(known === null ? {} : { id: known }),
    remote: known !== null,
    name: persona.name,
    description: persona.description,
    image: persona.image,
    fields: withSetup(persona),
    mode: persona.creationMode,
  });
  const answer = await saving.catch(unanswered);
  if (!answer.id) throw new Error(NOT_CONFIRMED);
  return { id: answer.id, image: textOf(answer.image) };
}
