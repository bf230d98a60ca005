import { characterRefs } from "../../../src/creators/scenario/character-refs";
import { preStorySeed } from "../../../src/creators/scenario/pre-story-seed";
import { scenarioReview } from "../../../src/creators/scenario/steps/review";
import { runPage } from "../../../src/page/run";
import { standardPage } from "../../../src/page/standard-page";

runPage(standardPage({ page: [characterRefs, preStorySeed, scenarioReview] }));
