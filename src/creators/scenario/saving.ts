import { accountStore } from "../../backend/account-store";
import { tabStore } from "../../kit/storage";
import type { DraftPage } from "../shared/draft-page";
import { connected, saveButton } from "../shared/save-button";
import { type ScenarioSave, saveScenario } from "./save";

/** The button that saves a scenario for good. */
export const savesScenario = (
  root: HTMLElement,
  given: Pick<ScenarioSave, "draft" | "desk" | "form"> & { page: DraftPage; faults(): readonly string[] },
): void =>
  saveButton(root, given.page, async () => {
    const found = given.faults();
    if (found.length > 0) throw new Error(found.join(" "));
    const saved = await saveScenario({ ...given, backend: await connected(), device: accountStore, tab: tabStore });
    return { joining: saved.joining };
  });
