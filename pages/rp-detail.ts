/*
 * Runs the RP detail view as a standard page and adds its menu after the chrome.
 */
import { runPage } from "../src/page/run";
import { detailMenu } from "../src/library/device-rps/detail-menu";
import { detailPage } from "../src/library/device-rps/detail-page";
import { standardPage } from "../src/page/standard-page";

runPage(standardPage({ page: [detailPage], afterChrome: [detailMenu] }));
