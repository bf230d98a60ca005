/*
 * Runs the legal centre from a list of its own instead of a standard page. Consent stands before
 * crash reporting, and the legal texts and the centre that shows them stand before the connection
 * and transport. The safety screen, appeals and cookie preferences come last.
 */
import { runPage } from "../../src/page/run";
import { safetyScreen } from "../../src/account/safety/safety-screen";
import { transport } from "../../src/backend/client";
import { connection } from "../../src/backend/connection";
import { consent } from "../../src/backend/consent";
import { crashReporting } from "../../src/backend/error-reports";
import { progressPanel } from "../../src/backend/progress/panel";
import { appPreferences } from "../../src/chrome/preferences/apply";
import { appealView } from "../../src/legal-center/appeal-view";
import { legalCentre } from "../../src/legal-center/centre";
import { legalContent } from "../../src/legal-center/content";
import { cookiePreferences } from "../../src/legal-center/cookie-preferences";

runPage([
  appPreferences,
  consent,
  crashReporting,
  progressPanel,
  legalContent,
  legalCentre,
  connection,
  transport,
  safetyScreen,
  appealView,
  cookiePreferences,
]);
