/*
 * Runs the detail view of a device notification as a standard page.
 */
import { runPage } from "../src/page/run";
import { notificationDetail } from "../src/chrome/device-notifications/detail-page";
import { standardPage } from "../src/page/standard-page";

runPage(standardPage({ page: [notificationDetail] }));
