import { SCENARIO_DRAFT_KEYS } from "../../backend/transport/account-keys";
import type { ContentItem } from "../../backend/transport/records";
import { sameJson } from "../../kit/json";
import { looseTextOf, recordOf, textOf } from "../../kit/read";
import { readJson, type Store, writeJson } from "../../kit/storage";
import { keepCharacter } from "../character/stored";
import { SAVED_ADVANCED_KEY, SAVED_SIMPLE_KEY, SCENARIOS_KEY } from "../scenario/draft";
import { idsIn } from "../scenario/sheets";
import { privateCreations } from "../shared/account-creation";
import { explainLostAnswer } from "../shared/confirmed-save";
import { type PeopleIds, withIds } from "./people-ids";
import { type AccountContext, charactersOnDevice, loadOwnCreations, saveCast, UNCONFIRMED } from "./save-cast";
import { planStart } from "./start-plan";

/**
 * Saves the characters of a scenario's cast that only this device has, and puts their account ids into the scenario.
 * The account is searched for them first, so that trying again saves no character twice.
 */
export async function makePlayable(context: AccountContext, scenarioId: string): Promise<void> {
  const { device } = context;
  const scenarioIn = (account: readonly ContentItem[]) => account.find(({ id }) => id === scenarioId);
  let account = await loadOwnCreations(context);
  const cast = idsIn(recordOf(scenarioIn(account)?.payload).cast_character_ids);
  const saved = await saveCast(context, cast);
  // The account may have changed while the cast was being saved.
  if (saved.size > 0) account = await loadOwnCreations(context);
  takeFromAccount(device, account, cast);
  const scenario = scenarioIn(account);
  const { ids } = planStart({}, charactersOnDevice(device), account);
  // A scenario that is gone needs no message here: the service gives one when it is asked to start it.
  if (scenario) await updateIds(context, scenario, new Map([...saved, ...ids]));
}

/**
 * Updates the library with characters that other devices have saved to the account: those that this device also has
 * under a number of its own, and those of `cast` that it lacks.
 */
export function takeFromAccount(device: Store, account: readonly ContentItem[], cast: readonly string[] = []): void {
  const library = charactersOnDevice(device);
  const { ids } = planStart({}, library, account);
  const numbered = library.filter(({ id, ownedByUser }) => typeof id === "number" && ownedByUser === true);
  const wanted = [...numbered.map(({ id }) => looseTextOf(id)), ...cast].map((id) => ids.get(id) ?? id);
  for (const creation of privateCreations(account)) {
    const isHere = library.some(({ id }) => id === creation.id);
    if (wanted.includes(creation.id) && !isHere) keepCharacter(device, creation);
  }
}

/** Where this device keeps scenarios, and drafts of them. */
const PLACES = [SCENARIOS_KEY, ...SCENARIO_DRAFT_KEYS.slice(0, 2), SAVED_SIMPLE_KEY, SAVED_ADVANCED_KEY];

/** Writes the characters' present ids into the scenario, in the account and in every copy on this device. */
async function updateIds({ backend, device }: AccountContext, scenario: ContentItem, ids: PeopleIds): Promise<void> {
  const { id, title, summary, tags, content_rating, canon_mode, source_name } = scenario;
  const payload = recordOf(scenario.payload);
  const fields = withIds(payload, ids);
  if (!sameJson(fields, payload)) {
    await explainLostAnswer(
      backend.saveCreation({
        kind: "scenario",
        id,
        remote: true,
        name: title,
        description: summary,
        image: textOf(payload.image_url),
        fields,
        mode: textOf(payload.mode),
        tags,
        content_rating,
        canon_mode,
        source_name,
      }),
      UNCONFIRMED,
    );
  }
  const known = [id, looseTextOf(recordOf(payload.creatorDraft).id)].filter(Boolean);
  const withNewIds = (held: unknown): unknown => {
    if (Array.isArray(held)) return held.map(withNewIds);
    return known.includes(looseTextOf(recordOf(held).id)) ? withIds(held, ids) : held;
  };
  for (const key of PLACES) {
    const held = readJson(device, key, (value) => value);
    const changed = withNewIds(held);
    if (!sameJson(changed, held)) writeJson(device, key, changed);
  }
}
