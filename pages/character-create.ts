/*
 * Runs the standard page with two page parts, the persona selection before the character entry.
 */
import { runPage } from "../src/page/run";
import { characterEntry } from "../src/creators/new-creation/new-character";
import { personaSelection } from "../src/creators/shared/method-choice";
import { standardPage } from "../src/page/standard-page";

runPage(standardPage({ page: [personaSelection, characterEntry] }));
