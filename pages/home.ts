import { filtersPanel } from "../src/discovery/filters-panel";
import { discoveryModel } from "../src/discovery/model";
import { liveLibrary } from "../src/library/live-library";
import { runPage, standardPage } from "../src/page/run";

runPage(standardPage({ early: [discoveryModel], afterChrome: [filtersPanel], afterTransport: [liveLibrary] }));
