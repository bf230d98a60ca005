/*
 * Runs the list of personas as the content of a standard page.
 */
import { runPage } from "../src/page/run";
import { standardPage } from "../src/page/standard-page";
import { personasPage } from "../src/personas/pages/personas";

runPage(standardPage({ page: [personasPage] }));
