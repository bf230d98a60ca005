/*
 * Runs the settings for device notifications as the content of a standard page.
 */
import { runPage } from "../src/page/run";
import { notificationSettings } from "../src/chrome/device-notifications/settings-page";
import { standardPage } from "../src/page/standard-page";

runPage(standardPage({ page: [notificationSettings] }));
