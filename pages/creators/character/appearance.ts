/*
 * Runs the standard page for the appearance step of a character, with the research stage listed
 * after the step.
 */
import { stageResearch } from "../../../src/creators/character/research/stage";
import { characterAppearance } from "../../../src/creators/character/steps/appearance";
import { runPage } from "../../../src/page/run";
import { standardPage } from "../../../src/page/standard-page";

runPage(standardPage({ page: [characterAppearance, stageResearch] }));
