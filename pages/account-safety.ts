/*
 * Runs an account page made of three parts, passed in this order: app preferences, safety screen
 * and safety page.
 */
import { runPage } from "../src/page/run";
import { safetyPage } from "../src/account/safety/safety-page";
import { safetyScreen } from "../src/account/safety/safety-screen";
import { appPreferences } from "../src/chrome/preferences/apply";
import { accountPage } from "../src/page/account-page";

runPage(accountPage(appPreferences, safetyScreen, safetyPage));
