/*
 * Runs the identity step of a scenario as a standard page, with the character references listed
 * first.
 */
import { characterRefs } from "../../../src/creators/scenario/character-refs";
import { scenarioIdentity } from "../../../src/creators/scenario/steps/identity";
import { runPage } from "../../../src/page/run";
import { standardPage } from "../../../src/page/standard-page";

runPage(standardPage({ page: [characterRefs, scenarioIdentity] }));
