/*
 * Runs the standard page for the RP skills step of a character, between the host parts and the
 * research stage.
 */
import { runPage } from "../../../src/page/run";
import { stageResearch } from "../../../src/creators/character/research/stage";
import { characterRpSkills } from "../../../src/creators/character/steps/rp-skills";
import { FOR_HOSTS } from "../../../src/creators/shared/for-hosts";
import { standardPage } from "../../../src/page/standard-page";

runPage(standardPage({ page: [...FOR_HOSTS, characterRpSkills, stageResearch] }));
