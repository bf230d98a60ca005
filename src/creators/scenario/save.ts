import { mergeRecords } from "../../kit/merge";
import { type Fields, isRecord, recordOf, textOf } from "../../kit/read";
import { changeJson, type Store } from "../../kit/storage";
import type { DraftDesk } from "../drafts/draft-desk";
import { type Saved, saveToAccount } from "../drafts/save-to-account";
import type { Creation } from "../shared/creation";
import type { CurrentDraft } from "../shared/current-draft";
import type { Method } from "../shared/methods";
import { type PrivateSave, withRow } from "../shared/private-save";
import { freshId, SCENARIOS_KEY, scenarioRecord, storedScenario } from "./draft";
import { advancedFormFields, isAdvanced, withSharedFields } from "./forms";
import { advancedItem, type ScenarioItem, simpleItem } from "./item";
import { type Scenario, withProfile } from "./record";
import { sheetsOnDevice } from "./sheets";

export interface ScenarioSave {
  backend: PrivateSave["backend"];
  device: Store;
  tab: Store;
  draft: CurrentDraft<Scenario>;
  desk: DraftDesk;
  form: Method;
}

/** Saves the scenario that is being written to the account and into the device's list. */
export async function saveScenario({ backend, device, tab, draft, desk, form }: ScenarioSave): Promise<Saved> {
  const saved = await saveToAccount({
    backend,
    device,
    tab,
    kind: "scenario",
    draft,
    desk,
    freshId,
    listed: storedScenario(device, draft.now()),
    creation(stored) {
      // A full device may not have stored the latest text.
      const now = draft.now();
      const record = withSharedFields(
        { ...scenarioRecord(device), ...(form === "advanced" && now) },
        advancedFormFields(now),
      );
      const { saved: _, over: _over, image: _image, ...creatorDraft } = record;
      const item = simpleCreation(now, stored);
      if (form === "simple" && !isAdvanced(creatorDraft)) return { ...item, creatorDraft, creatorMode: form };
      // The simple form also saves what was written in the steps.
      const advanced = advancedItem(withProfile(draft.now(), sheetsOnDevice(device)));
      const merged = (name: string) => mergeRecords(recordOf(item.payload[name]), recordOf(advanced.payload[name]));
      const noted = { profile: merged("profile"), tone_genre: merged("tone_genre") };
      return {
        ...advanced,
        payload: { ...item.payload, ...advanced.payload, ...noted },
        creatorDraft,
        creatorMode: form,
      };
    },
  });
  const isShown = desk.keepReplacedRow(saved.creation) && keepScenario(device, saved.creation);
  desk.catchUp();
  if (isShown) return saved;
  throw new Error("Your scenario is saved to your account, but this device doesn’t have enough space to show it.");
}

/** The simple form edits only a few fields. The rest of what the account has of the scenario stays as it is. */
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

/** Puts a saved scenario into the device's list. False when the device has no room for it. */
export function keepScenario(device: Store, creation: Creation & { id: string }): boolean {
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
