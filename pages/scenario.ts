/*
 * Runs the entry page for a new scenario, with the persona selection listed before it.
 */
import { runPage } from "../src/page/run";
import { scenarioEntry } from "../src/creators/new-creation/new-scenario";
import { personaSelection } from "../src/creators/shared/method-choice";
import { standardPage } from "../src/page/standard-page";

runPage(standardPage({ page: [personaSelection, scenarioEntry] }));
