import { imagePickers } from "../src/chrome/preferences/image-cards";
import { settingsPage } from "../src/chrome/preferences/settings/settings-page";
import { runPage, standardPage } from "../src/page/run";

runPage(standardPage({ page: [imagePickers, settingsPage] }));
