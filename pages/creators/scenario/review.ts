/*
 * Runs the review step of a scenario as a standard page. The host components, the character
 * references and the pre-story seed all stand before it in the list.
 */
import { runPage } from "../../../src/page/run";
import { characterRefs } from "../../../src/creators/scenario/character-refs";
import { preStorySeed } from "../../../src/creators/scenario/pre-story-seed";
import { scenarioReview } from "../../../src/creators/scenario/steps/review";
import { FOR_HOSTS } from "../../../src/creators/shared/for-hosts";
import { standardPage } from "../../../src/page/standard-page";

runPage(standardPage({ page: [...FOR_HOSTS, characterRefs, preStorySeed, scenarioReview] }));
