/*
 * Runs the founder's tools from a list of its own instead of a standard page. Preferences,
 * configuration, connection and transport come first, the founder components last.
 */
import { runPage } from "../src/page/run";
import { transport } from "../src/backend/client";
import { frontendConfig } from "../src/backend/frontend-config";
import { appPreferences } from "../src/chrome/preferences/apply";
import { founderAdminTools } from "../src/founder/admin-tools";
import { founderSections } from "../src/infrastructure/founder";
import { CONNECTION } from "../src/page/groups/connection";

runPage([appPreferences, frontendConfig, ...CONNECTION, transport, founderSections, founderAdminTools]);
