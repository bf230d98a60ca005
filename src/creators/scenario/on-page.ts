import { accountStore } from "../../backend/account-store";
import { SCENARIO_DRAFT_KEYS } from "../../backend/transport/account-keys";
import type { Fields } from "../../kit/read";
import type { OnPage } from "../shared/draft-page";
import type { Method } from "../shared/methods";
import { SCENARIOS_KEY, scenarioDesk, scenarioDraft, scenarioVersions } from "./draft";
import type { Scenario } from "./record";

/**
 * The scenario that a creator page edits, joined with what was saved of it elsewhere in the meantime. `otherwise` is
 * shown when there is none.
 */
export function scenarioOnPage(method: Method, otherwise?: Fields): OnPage<Scenario> {
  const versions = scenarioVersions(accountStore);
  return {
    kind: "scenario",
    method,
    versions,
    joining: versions.catchUp(),
    draft: scenarioDraft(accountStore, method, otherwise),
    desk: scenarioDesk(accountStore),
    keys: SCENARIO_DRAFT_KEYS,
    listKey: SCENARIOS_KEY,
    headerKey: "rerozora.showDecorativeHeader",
  };
}
