import { runPage } from "../src/page/run";
import { scenarioEntry } from "../src/creators/entry/scenario-entry";
import { personaSelection } from "../src/creators/shared/method-choice";
import { standardPage } from "../src/page/standard-page";

runPage(standardPage({ page: [personaSelection, scenarioEntry] }));
