import { creationsPage } from "../src/creators/creations/creations-page";
import { runPage } from "../src/page/run";
import { standardPage } from "../src/page/standard-page";

runPage(standardPage({ page: [creationsPage] }));
