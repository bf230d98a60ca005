/*
 * Runs the standard page for the lore step of a character, with the host parts before it and the
 * research stage after.
 */
import { runPage } from "../../../src/page/run";
import { stageResearch } from "../../../src/creators/character/research/stage";
import { characterLore } from "../../../src/creators/character/steps/lore";
import { FOR_HOSTS } from "../../../src/creators/shared/for-hosts";
import { standardPage } from "../../../src/page/standard-page";

runPage(standardPage({ page: [...FOR_HOSTS, characterLore, stageResearch] }));
