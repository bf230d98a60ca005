import { runPage } from "../src/page/run";
import { creationsPage } from "../src/creators/creations/creations-page";
import { wantedOwnStart } from "../src/creators/playing/wanted-own";
import { standardPage } from "../src/page/standard-page";

runPage(standardPage({ page: [creationsPage], afterTransport: [wantedOwnStart] }));
