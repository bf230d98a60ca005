import { characterRefs } from "../../../src/creators/scenario/character-refs";
import { scenarioCast } from "../../../src/creators/scenario/steps/cast";
import { runPage } from "../../../src/page/run";
import { standardPage } from "../../../src/page/standard-page";

runPage(standardPage({ page: [characterRefs, scenarioCast] }));
