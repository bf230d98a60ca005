import { notificationSettings } from "../src/chrome/device-notifications/settings-page";
import { runPage, standardPage } from "../src/page/run";

runPage(standardPage({ page: [notificationSettings] }));
