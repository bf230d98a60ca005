/*
 * Runs the standard page for the personality step, which is this folder's index, followed by the
 * research stage.
 */
import { stageResearch } from "../../../src/creators/character/research/stage";
import { characterPersonality } from "../../../src/creators/character/steps/personality";
import { runPage } from "../../../src/page/run";
import { standardPage } from "../../../src/page/standard-page";

runPage(standardPage({ page: [characterPersonality, stageResearch] }));
