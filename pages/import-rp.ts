import { importPage } from "../src/library/import-rp/import-page";
import { runPage } from "../src/page/run";
import { standardPage } from "../src/page/standard-page";

runPage(standardPage({ page: [importPage] }));
