/*
 * Runs the settings page, with the image pickers listed before the settings themselves and founder
 * access added after the transport.
 */
import { runPage } from "../src/page/run";
import { imagePickers } from "../src/chrome/preferences/image-cards";
import { settingsPage } from "../src/chrome/preferences/settings/settings-page";
import { founderAccess } from "../src/founder/access";
import { standardPage } from "../src/page/standard-page";

runPage(standardPage({ page: [imagePickers, settingsPage], afterTransport: [founderAccess] }));
