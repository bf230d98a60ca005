import { accountStore } from "../../backend/account-store";
import { partOf } from "../../kit/part-of";
import { beginScenario } from "../scenario/draft";
import { localScenarioForm } from "../scenario/local-page";
import { methodPage } from "./method-page";

/**
 * The page that asks whether to create a scenario on one page or in steps. With `#create/simple` or `#create/advanced`
 * in its address it shows the older short form instead.
 */
export function scenarioEntry(): void {
  const choice = partOf(document, ".scenario-method-choices");
  const older = partOf(document, "#creator-page");
  let showForm: ReturnType<typeof localScenarioForm> | null = null;
  methodPage({
    kind: "scenario",
    texts: {
      heading: "Create Scenario",
      lead: "Choose how you want to create your scenario.",
      simple: "Set the scene with the essential details. Perfect if you want to start your story quickly.",
      advanced: "Shape your world, opening scene and story rules with more control.",
      tip: "You can always edit your scenario later and switch between simple and advanced settings.",
      back: "Back",
    },
    begin: () => beginScenario(accountStore),
    before: "library",
  });

  function show(): void {
    const mode = /^#create\/(simple|advanced)$/.exec(location.hash)?.[1];
    choice.hidden = mode !== undefined;
    older.hidden = mode === undefined;
    if (mode === undefined) return;
    showForm ??= localScenarioForm(older);
    showForm(mode === "advanced" ? mode : "simple");
  }
  window.addEventListener("hashchange", show);
  show();
}
