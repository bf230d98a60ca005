/*
 * Runs the view of an imported story as a standard page.
 */
import { runPage } from "../src/page/run";
import { standardPage } from "../src/page/standard-page";
import { importedStory } from "../src/rp-chat-v2/page/imported-story";

runPage(standardPage({ page: [importedStory] }));
