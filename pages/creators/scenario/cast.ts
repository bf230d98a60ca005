/*
 * Runs the cast step of a scenario as a standard page, with the host components and character
 * references listed before the step itself.
 */
import { runPage } from "../../../src/page/run";
import { characterRefs } from "../../../src/creators/scenario/character-refs";
import { scenarioCast } from "../../../src/creators/scenario/steps/cast";
import { FOR_HOSTS } from "../../../src/creators/shared/for-hosts";
import { standardPage } from "../../../src/page/standard-page";

runPage(standardPage({ page: [...FOR_HOSTS, characterRefs, scenarioCast] }));
