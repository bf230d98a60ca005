import { liveLibrary } from "../src/library/live-library";
import { runPage, standardPage } from "../src/page/run";

runPage(standardPage({ afterTransport: [liveLibrary] }));
