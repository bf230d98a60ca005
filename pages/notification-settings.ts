import { notificationSettings } from "../src/chrome/notifications/settings-page";
import { runPage, standardPage } from "../src/page/run";

runPage(standardPage({ page: [notificationSettings] }));
