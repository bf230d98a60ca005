/*
 * Runs the texting app from a list of its own instead of a standard page. Preferences,
 * configuration, connection and transport come first, and the policy notice, texting gate and
 * themed selects stand before the app.
 */
import { runPage } from "../../src/page/run";
import { policyNotice } from "../../src/account/policy-notice";
import { transport } from "../../src/backend/client";
import { frontendConfig } from "../../src/backend/frontend-config";
import { themedSelects } from "../../src/chrome/menus/themed-selects";
import { appPreferences } from "../../src/chrome/preferences/apply";
import { CONNECTION } from "../../src/page/groups/connection";
import { textingApp } from "../../src/texting/app/app";
import { textingGate } from "../../src/texting/gate";

runPage([
  appPreferences,
  frontendConfig,
  ...CONNECTION,
  transport,
  policyNotice,
  textingGate,
  themedSelects,
  textingApp,
]);
