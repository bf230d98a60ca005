import { transport } from "../src/backend/client";
import { connection } from "../src/backend/connection";
import { consent } from "../src/backend/consent";
import { crashReporting } from "../src/backend/error-reports";
import { frontendConfig } from "../src/backend/frontend-config";
import { founderAdminTools } from "../src/founder/admin-tools";
import { founderSections } from "../src/infrastructure/founder";
import { runPage } from "../src/page/run";

runPage([frontendConfig, connection, consent, crashReporting, transport, founderSections, founderAdminTools]);
