import { stageResearch } from "../../../src/creators/character/research/stage";
import { characterRpSkills } from "../../../src/creators/character/steps/rp-skills";
import { runPage } from "../../../src/page/run";
import { standardPage } from "../../../src/page/standard-page";

runPage(standardPage({ page: [characterRpSkills, stageResearch] }));
