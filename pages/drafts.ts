import { draftsPage } from "../src/library/drafts/drafts-page";
import { runPage } from "../src/page/run";
import { standardPage } from "../src/page/standard-page";

runPage(standardPage({ page: [draftsPage] }));
