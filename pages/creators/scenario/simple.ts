/*
 * Runs the simple scenario creator as a standard page, with the character references listed before
 * it.
 */
import { characterRefs } from "../../../src/creators/scenario/character-refs";
import { simpleScenario } from "../../../src/creators/scenario/simple-page";
import { runPage } from "../../../src/page/run";
import { standardPage } from "../../../src/page/standard-page";

runPage(standardPage({ page: [characterRefs, simpleScenario] }));
