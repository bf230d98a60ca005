import { accountStore } from "../../backend/account-store";
import { SCENARIO_DRAFT_KEYS } from "../../backend/transport/account-keys";
import type { Fields } from "../../kit/read";
import type { EditedCreation } from "../shared/draft-page";
import type { Method } from "../shared/methods";
import { SCENARIOS_KEY, scenarioDesk, scenarioDraft } from "./draft";
import type { Scenario } from "./record";

/**
 * The scenario that a creator page edits, or a newer version that was saved elsewhere. `otherwise` is shown when there
 * is none.
 */
export function scenarioOnPage(method: Method, otherwise?: Fields): EditedCreation<Scenario> {
  const desk = scenarioDesk(accountStore);
  return {
    kind: "scenario",
    method,
    desk,
    news: desk.catchUp(),
    draft: scenarioDraft(accountStore, method, otherwise),
    keys: SCENARIO_DRAFT_KEYS,
    listKey: SCENARIOS_KEY,
    headerKey: "rerozora.showDecorativeHeader",
  };
}
