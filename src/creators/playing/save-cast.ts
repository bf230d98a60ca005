import type { Backend } from "../../backend/client";
import type { ContentItem } from "../../backend/transport/records";
import { CHARACTER_LIBRARY_KEY, SAMPLE_CHARACTERS } from "../../device/character-library";
import { oneTabAtATime } from "../../kit/one-tab";
import { type Fields, looseTextOf, recordOf, recordsOf, textOf, textsOf } from "../../kit/read";
import { readJson, type Store } from "../../kit/storage";
import { listOwnCreations } from "../../service/library";
import { characterItem } from "../character/item";
import { draftOfShortRow, keepCharacter } from "../character/stored";
import { confirmedSave, explainLostAnswer, memberOf } from "../shared/confirmed-save";
import type { PeopleIds } from "./people-ids";
import { planStart } from "./start-plan";

export interface AccountContext {
  backend: Pick<Backend, "uploadImage" | "saveCreation" | "user" | "edge">;
  device: Store;
}

/**
 * All characters that this device knows. The samples are added because a library may have been started without them.
 */
export const charactersOnDevice = (device: Store): Fields[] => [
  ...readJson(device, CHARACTER_LIBRARY_KEY, (library) => recordsOf(recordOf(library).characters)),
  ...SAMPLE_CHARACTERS.map((sample) => ({ ...sample })),
];

/**
 * Saves the characters of the cast that only this device has to the account, and returns their new ids. Each is saved
 * under a lock, so that two tabs don't save the same person.
 */
export async function saveCast(context: AccountContext, cast: readonly string[]): Promise<PeopleIds> {
  const saved = new Map<string, string>();
  const unsavedOf = (ids: readonly string[], account: readonly ContentItem[]) =>
    planStart({ cast_character_ids: ids }, charactersOnDevice(context.device), account).unsaved;
  for (const { id } of unsavedOf(cast, [])) {
    await oneTabAtATime("rerozora.cast-to-account", async () => {
      const [person] = unsavedOf([looseTextOf(id)], await loadOwnCreations(context));
      if (person) saved.set(looseTextOf(id), await savePerson(context, person));
    });
  }
  return saved;
}

export const UNCONFIRMED =
  "Your characters could not be added to the story yet. Try again: nobody will be added twice.";
const ACCOUNT_CHANGED = "Your account changed. Please sign in again.";

export async function loadOwnCreations(context: AccountContext): Promise<ContentItem[]> {
  const member = memberOf(context);
  const account = await explainLostAnswer(listOwnCreations(context.backend), UNCONFIRMED);
  if (!member.hasDevice()) throw new Error(ACCOUNT_CHANGED);
  return account;
}

/** Returns the account's id for the person. */
async function savePerson({ backend, device }: AccountContext, row: Fields): Promise<string> {
  const creatorDraft = { ...draftOfShortRow(row), updated: new Date().toISOString() };
  const creation = { ...characterItem(creatorDraft), creatorDraft, creatorMode: "simple" } as const;
  const { title, summary, payload } = creation;
  let image = textOf(row.image);
  const saved = await confirmedSave({
    backend,
    device,
    kind: "character",
    noteSent() {},
    messages: { unconfirmed: UNCONFIRMED, elsewhere: ACCOUNT_CHANGED },
    picture: {
      now: () => image,
      change(address) {
        image = address;
      },
      owner: "draft",
    },
    known: async () => null,
    send: () =>
      backend.saveCreation({
        kind: "character",
        remote: false,
        name: title,
        description: summary,
        image,
        fields: { ...payload, creatorDraft },
        mode: "simple",
        tags: textsOf(row.tags),
      }),
  });
  // A device without room for the row takes it from the account later.
  keepCharacter(device, { ...creation, id: saved.id, image, creatorVersion: "unified-v1" });
  return saved.id;
}
