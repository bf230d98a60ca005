import type { Backend } from "../../backend/client";
import { isPictureData } from "../../kit/address";
import { partner } from "../../kit/publish";
import { textOf } from "../../kit/read";
import { changeJson, type Store } from "../../kit/storage";
import { keepSaved } from "../store/changes";
import { type LocalPersona, NO_PERSONAS, PERSONAS_KEY, type PersonaId, readPersonaStore } from "../store/personas";
import { DRAFT_KEY, type PersonaCreatorDraft, withPicture } from "./draft";
import { personaOf, refusalOf } from "./record";

export interface SaveTools {
  backend: Pick<Backend, "uploadImage" | "saveCreation" | "user">;
  device: Store;
  /** The draft as it is now: the member may go on writing while it is saved. */
  current(): PersonaCreatorDraft;
  /** Notes in the draft what a second attempt needn't repeat. */
  note(change: (draft: PersonaCreatorDraft) => PersonaCreatorDraft): void;
  now(): Date;
}

/**
 * Saves to the account first, then on the device, and only then lets the draft go. Answers the persona's id; a failure
 * leaves everything that was entered where it was.
 */
export async function savePersona(tools: SaveTools): Promise<PersonaId> {
  const { backend, device, now, current, note } = tools;
  const refusal = refusalOf(current());
  if (refusal) throw new Error(refusal);
  const member = backend.user()?.id;
  await uploadPicture(tools);

  const draft = current();
  const before = draft.personaId ?? null;
  const replaced = draft.replaces ?? before;
  const persona = personaOf(draft, before ?? now().getTime(), now());
  const { id, image } = await confirmed(persona, isServerId(before) ? before : null, backend);
  note((later) => ({ ...later, personaId: id, ...(replaced === null ? {} : { replaces: replaced }) }));

  if (backend.user()?.id !== member) throw new Error("Your Persona is saved in the account you have just left.");
  const saved = withSetup({ ...persona, id, image });
  const stored = changeJson(device, PERSONAS_KEY, readPersonaStore, (store) =>
    keepSaved(saved, replaced)(store ?? NO_PERSONAS),
  );
  if (!stored) throw new Error("Your Persona is saved to your account, but this device has no room left to show it.");
  // Words written meanwhile wait as an unfinished edit.
  if (current().data === draft.data) device.remove(DRAFT_KEY);
  return id;
}

/** Copies and samples have whole numbers, which the server never gave out: it learns of them as something new. */
const isServerId = (id: PersonaId | null): id is string => typeof id === "string";

/** From here on the draft holds the picture's address; its data never gets into a record. */
async function uploadPicture({ backend, current, note }: SaveTools): Promise<void> {
  const { data, personaId } = current();
  if (!isPictureData(data.image)) return;
  const address = await backend.uploadImage(textOf(data.image), "persona", String(personaId ?? "draft"));
  note((later) => (later.data.image === data.image ? withPicture(later, address) : later));
}

const withSetup = (persona: LocalPersona): LocalPersona =>
  partner("assembleRerozoraCreation")?.("persona", persona) ?? persona;

async function confirmed(persona: LocalPersona, known: string | null, backend: SaveTools["backend"]) {
  const answer = await backend.saveCreation({
    kind: "persona",
    ...(known === null ? {} : { id: known }),
    remote: known !== null,
    name: persona.name,
    description: persona.description,
    image: persona.image,
    fields: withSetup(persona),
    mode: persona.creationMode,
  });
  if (!answer.id) throw new Error("The server did not confirm your Persona.");
  return { id: answer.id, image: textOf(answer.image) };
}
