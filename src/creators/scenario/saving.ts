import { accountStore } from "../../backend/account-store";
import { tabStore } from "../../kit/storage";
import { saveCast } from "../playing/save-cast";
import type { DraftPage } from "../shared/draft-page";
import { readyBackend, saveButton } from "../shared/save-button";
import { type ScenarioSave, saveScenario } from "./save";
import { idsIn } from "./sheets";

/** The button that saves a finished scenario to the account. */
export const scenarioSaveButton = (
  root: HTMLElement,
  given: Pick<ScenarioSave, "draft" | "desk" | "form"> & { page: DraftPage; faults(): readonly string[] },
): void =>
  saveButton(root, given.page, async () => {
    const found = given.faults();
    if (found.length > 0) throw new Error(found.join(" "));
    const context = { backend: await readyBackend(), device: accountStore };
    const saved = await saveScenario({ ...given, ...context, tab: tabStore });
    // Characters who can't be saved now are saved when the scenario is started.
    await saveCast(context, idsIn(saved.creation.payload.cast_character_ids)).catch(() => {});
    return { news: saved.news };
  });
