import { runPage } from "../src/page/run";
import { characterEntry } from "../src/creators/entry/character-entry";
import { personaSelection } from "../src/creators/shared/method-choice";
import { standardPage } from "../src/page/standard-page";

runPage(standardPage({ page: [personaSelection, characterEntry] }));
