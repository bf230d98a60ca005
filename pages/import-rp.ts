/*
 * Runs the import component as the content of a standard page.
 */
import { runPage } from "../src/page/run";
import { importPage } from "../src/library/import-rp/import-page";
import { standardPage } from "../src/page/standard-page";

runPage(standardPage({ page: [importPage] }));
