/*
 * Runs the standard page for the life step of a character, followed by the research stage.
 */
import { stageResearch } from "../../../src/creators/character/research/stage";
import { characterLife } from "../../../src/creators/character/steps/life";
import { runPage } from "../../../src/page/run";
import { standardPage } from "../../../src/page/standard-page";

runPage(standardPage({ page: [characterLife, stageResearch] }));
