import { notificationDetail } from "../src/chrome/device-notifications/detail-page";
import { runPage, standardPage } from "../src/page/run";

runPage(standardPage({ page: [notificationDetail] }));
