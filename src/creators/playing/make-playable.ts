import type { Backend } from "../../backend/client";
import { SCENARIO_DRAFT_KEYS } from "../../backend/transport/account-keys";
import type { ContentItem } from "../../backend/transport/records";
import { CHARACTER_LIBRARY_KEY, SAMPLE_CHARACTERS } from "../../device/character-library";
import { sameJson } from "../../kit/json";
import { oneTabAtATime } from "../../kit/one-tab";
import { type Fields, recordOf, recordsOf, textOf, textsOf, wordOf } from "../../kit/read";
import { readJson, type Store, writeJson } from "../../kit/storage";
import { listOwnCreations } from "../../service/library";
import { UNSAID } from "../cast/quick-character";
import { characterItem } from "../character/item";
import { keepCharacter } from "../character/stored";
import { SCENARIOS_KEY, SIMPLE_ASIDE_KEY, WHOLE_ASIDE_KEY } from "../scenario/draft";
import { idsIn } from "../scenario/sheets";
import { privateCreations } from "../shared/account-creation";
import { answered, confirmedSave, memberOf } from "../shared/confirmed-save";
import { type PeopleIds, withIds } from "./people-ids";
import { planStart } from "./start-plan";

interface Playing {
  backend: Pick<Backend, "uploadImage" | "saveCreation" | "user" | "edge">;
  device: Store;
}

/** Everybody whom this device knows. The samples stand behind its own library, which may have begun without them. */
export const everybodyOn = (device: Store): Fields[] => [
  ...readJson(device, CHARACTER_LIBRARY_KEY, (library) => recordsOf(recordOf(library).characters)),
  ...SAMPLE_CHARACTERS.map((sample) => ({ ...sample })),
];

/**
 * Saves those of a scenario's cast whom only this device has, and names them in the scenario as the account does. Whoever
 * has arrived there without this device hearing of it is found, so that trying again saves nobody twice.
 */
export async function makePlayable(playing: Playing, scenarioId: string): Promise<void> {
  const { device } = playing;
  const scenarioIn = (account: readonly ContentItem[]) => account.find(({ id }) => id === scenarioId);
  let account = await creationsOf(playing);
  const cast = idsIn(recordOf(scenarioIn(account)?.payload).cast_character_ids);
  const saved = await saveCast(playing, cast);
  // Somebody may have written on meanwhile.
  if (saved.size > 0) account = await creationsOf(playing);
  takeFromAccount(device, account, cast);
  const scenario = scenarioIn(account);
  const { ids } = planStart({}, everybodyOn(device), account);
  // The service has the better words for a scenario that is gone.
  if (scenario) await nameAnew(playing, scenario, new Map([...saved, ...ids]));
}

/**
 * Saves those of the cast whom only this device has, so that other devices find them in the account. Answers their ids
 * there. Each has a turn of their own, which other tabs wait for.
 */
export async function saveCast(playing: Playing, cast: readonly string[]): Promise<PeopleIds> {
  const saved = new Map<string, string>();
  const unsavedOf = (ids: readonly string[], account: readonly ContentItem[]) =>
    planStart({ cast_character_ids: ids }, everybodyOn(playing.device), account).unsaved;
  for (const { id } of unsavedOf(cast, [])) {
    await oneTabAtATime("rerozora.cast-to-account", async () => {
      const [person] = unsavedOf([wordOf(id)], await creationsOf(playing));
      if (person) saved.set(wordOf(id), await savePerson(playing, person));
    });
  }
  return saved;
}

const UNCONFIRMED = "Your characters could not be brought into the story yet. Try again: nobody is saved twice.";
const ACCOUNT_CHANGED = "Your account changed. Please sign in again.";

async function creationsOf(playing: Playing): Promise<ContentItem[]> {
  const member = memberOf(playing);
  const account = await answered(listOwnCreations(playing.backend), UNCONFIRMED);
  if (!member.hasDevice()) throw new Error(ACCOUNT_CHANGED);
  return account;
}

/**
 * People of this device who were saved on another one stand in its library once, as the account has them. So do those of
 * `cast` whom it doesn't know yet.
 */
export function takeFromAccount(device: Store, account: readonly ContentItem[], cast: readonly string[] = []): void {
  const library = everybodyOn(device);
  const { ids } = planStart({}, library, account);
  const numbered = library.filter(({ id, ownedByUser }) => typeof id === "number" && ownedByUser === true);
  const wanted = [...numbered.map(({ id }) => wordOf(id)), ...cast].map((id) => ids.get(id) ?? id);
  for (const creation of privateCreations(account)) {
    const isHere = library.some(({ id }) => id === creation.id);
    if (wanted.includes(creation.id) && !isHere) keepCharacter(device, creation);
  }
}

/** Where this device keeps scenarios, and drafts of them. */
const PLACES = [SCENARIOS_KEY, ...SCENARIO_DRAFT_KEYS.slice(0, 2), SIMPLE_ASIDE_KEY, WHOLE_ASIDE_KEY];

/** Answers the account's id for them. */
async function savePerson({ backend, device }: Playing, row: Fields): Promise<string> {
  const name = wordOf(row.name);
  const said = (field: keyof typeof UNSAID) => (row[field] === UNSAID[field] ? "" : wordOf(row[field]));
  const creatorDraft = {
    ...{ id: wordOf(row.id), title: name, description: said("description"), tags: textsOf(row.tags) },
    fields: { identity: { full_name: name, occupation: said("role") } },
    updated: new Date().toISOString(),
  };
  const creation = { ...characterItem(creatorDraft), creatorDraft, creatorMode: "simple" } as const;
  const { title, summary, payload } = creation;
  let image = textOf(row.image);
  const saved = await confirmedSave({
    ...{ backend, device, kind: "character", noteSent() {} },
    words: { unconfirmed: UNCONFIRMED, elsewhere: ACCOUNT_CHANGED },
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
        ...{ kind: "character", remote: false, name: title, description: summary, image },
        ...{ fields: { ...payload, creatorDraft }, mode: "simple", tags: creatorDraft.tags },
      }),
  });
  // Without room for it, this device finds them in the account.
  keepCharacter(device, { ...creation, id: saved.id, image, creatorVersion: "unified-v1" });
  return saved.id;
}

/** Tells the account who everybody is by now, and whatever this device has of the scenario. */
async function nameAnew({ backend, device }: Playing, scenario: ContentItem, ids: PeopleIds): Promise<void> {
  const { id, title, summary, tags, content_rating, canon_mode, source_name } = scenario;
  const payload = recordOf(scenario.payload);
  const fields = withIds(payload, ids);
  if (!sameJson(fields, payload)) {
    await answered(
      backend.saveCreation({
        ...{ kind: "scenario", id, remote: true, name: title, description: summary, image: textOf(payload.image_url) },
        ...{ fields, mode: textOf(payload.mode), tags, content_rating, canon_mode, source_name },
      }),
      UNCONFIRMED,
    );
  }
  const known = [id, wordOf(recordOf(payload.creatorDraft).id)].filter(Boolean);
  const anew = (held: unknown): unknown => {
    if (Array.isArray(held)) return held.map(anew);
    return known.includes(wordOf(recordOf(held).id)) ? withIds(held, ids) : held;
  };
  for (const key of PLACES) {
    const held = readJson(device, key, (value) => value);
    const changed = anew(held);
    if (!sameJson(changed, held)) writeJson(device, key, changed);
  }
}
