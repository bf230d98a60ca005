import { liveLibrary } from "../src/library/live-library";
import { runPage } from "../src/page/run";
import { standardPage } from "../src/page/standard-page";

runPage(standardPage({ afterTransport: [liveLibrary] }));
