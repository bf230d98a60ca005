/*
 * Runs the drafts component as the content of a standard page.
 */
import { runPage } from "../src/page/run";
import { draftsPage } from "../src/library/drafts/drafts-page";
import { standardPage } from "../src/page/standard-page";

runPage(standardPage({ page: [draftsPage] }));
