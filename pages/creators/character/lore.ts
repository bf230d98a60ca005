import { stageResearch } from "../../../src/creators/character/research/stage";
import { characterLore } from "../../../src/creators/character/steps/lore";
import { runPage } from "../../../src/page/run";
import { standardPage } from "../../../src/page/standard-page";

runPage(standardPage({ page: [characterLore, stageResearch] }));
