import { contentReporting } from "../../account/reporting/content-reporting";
import { frontendConfig } from "../../backend/frontend-config";
import { studioGuard } from "../../backend/studio-guard";
import { clearPreviousSearch } from "../../chrome/back/clear-previous-search";
import { editingMode } from "../../chrome/menus/editing-mode";
import { infrastructureLayer } from "../../infrastructure/browser";
import { infrastructureCore } from "../../infrastructure/core";
import { founderSections } from "../../infrastructure/founder";

/** The site's configuration, and whatever else has to run before all other components. */
export const FOUNDATION = [
  studioGuard,
  clearPreviousSearch,
  frontendConfig,
  editingMode,
  contentReporting,
  infrastructureCore,
  infrastructureLayer,
  founderSections,
];
