import { notificationDetail } from "../src/chrome/notifications/detail-page";
import { runPage, standardPage } from "../src/page/run";

runPage(standardPage({ page: [notificationDetail] }));
