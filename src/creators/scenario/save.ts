import { CHARACTER_LIBRARY_KEY, underEachId } from "../../device/character-library";
import { type Fields, isRecord, recordOf, recordsOf, textOf } from "../../kit/read";
import { changeJson, readJson, type Store } from "../../kit/storage";
import { type DraftDesk, settleCopy } from "../shared/draft-desk";
import type { KeptDraft } from "../shared/kept-draft";
import type { Method } from "../shared/methods";
import { accountId, type Creation, type PrivateSave, savePrivately, withRow } from "../shared/private-save";
import { SCENARIOS_KEY, scenarioRecord, storedScenario } from "./draft";
import { type ScenarioItem, simpleItem, wholeItem } from "./item";
import { buildScenarioPreStorySeed } from "./pre-story-seed";
import type { Scenario } from "./record";

export interface ScenarioSave {
  backend: PrivateSave["backend"];
  device: Store;
  tab: Store;
  draft: KeptDraft<Scenario>;
  desk: DraftDesk;
  form: Method;
}

/** Saves the scenario that is being written to the account and into the device's list. */
export async function saveScenario({ backend, device, tab, draft, desk, form }: ScenarioSave): Promise<void> {
  const scenario = draft.now();
  const stored = storedScenario(device, scenario.id);
  const noteSent = (isSent: boolean) => void draft.change(new Map([["sent", isSent]]));
  const { sent: _, saved: _saved, ...creatorDraft } = scenarioRecord(device);
  const creation: Creation =
    form === "simple"
      ? { ...simpleCreation(scenario, stored), creatorDraft, creatorMode: "simple" }
      : { ...wholeItem(scenario), creatorDraft, creatorMode: "advanced" };
  const saved = await savePrivately({
    backend,
    device,
    tab,
    kind: "scenario",
    noteSent,
    creation,
    stored: accountId(stored),
    picture: { now: desk.picture, noteAddress: desk.noteAddress },
    wasSent: scenario.sent === true,
    setup: { characters: castable(device), buildPreStorySeed: buildScenarioPreStorySeed },
  });
  noteSent(false);
  // What it brings into a story can be put together again, should there be no room for it.
  const { relatedSetup: _setup, ...slim } = saved;
  const isShown = keepScenario(device, saved) || keepScenario(device, slim as typeof saved);
  settleCopy(desk, creatorDraft, isShown);
  if (!isShown) {
    throw new Error("Your scenario is saved to your account, but this device has no room left to show it.");
  }
}

/** The simple form knows three things. Whatever else the account has of the scenario stays as it was saved. */
function simpleCreation(scenario: Scenario, stored: Fields = {}): ScenarioItem {
  const item = simpleItem(scenario);
  const payload = recordOf(stored.payload);
  const { tags = item.tags, visibility = item.visibility, canon_mode, source_name } = stored;
  const scene = isRecord(payload.scene_setup) && {
    scene_setup: { ...payload.scene_setup, opening: scenario.carry.opening },
  };
  return {
    ...item,
    tags,
    visibility,
    canon_mode,
    source_name,
    payload: { ...payload, ...item.payload, ...scene },
  };
}

/** What a character brings into a story is their own; a scenario needn't hold it a second time. */
const castable = (device: Store): Fields[] =>
  readJson(device, CHARACTER_LIBRARY_KEY, (library) => underEachId(recordsOf(recordOf(library).characters))).map(
    ({ relatedSetup: _, ...character }) => character,
  );

function keepScenario(device: Store, creation: Creation & { id: string }): boolean {
  const { summary, payload } = creation;
  const row = {
    ...creation,
    status: "saved",
    description: summary,
    opening: textOf(payload.opening_message),
    selected: payload.cast_character_ids,
  };
  return (
    changeJson(
      device,
      SCENARIOS_KEY,
      (rows) => (Array.isArray(rows) ? rows : []),
      (rows) => withRow(rows, row),
    ) !== null
  );
}
