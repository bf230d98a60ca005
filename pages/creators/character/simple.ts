/*
 * Runs the standard page for the simple character form, with the host parts listed before it.
 */
import { runPage } from "../../../src/page/run";
import { simpleCharacter } from "../../../src/creators/character/simple-page";
import { FOR_HOSTS } from "../../../src/creators/shared/for-hosts";
import { standardPage } from "../../../src/page/standard-page";

runPage(standardPage({ page: [...FOR_HOSTS, simpleCharacter] }));
