import { contentReporting } from "../../account/reporting/content-reporting";
import { frontendConfig } from "../../backend/frontend-config";
import { studioGuard } from "../../backend/studio-guard";
import { othersSearch } from "../../chrome/back/others-search";
import { editingMode } from "../../chrome/menus/editing-mode";
import { infrastructureLayer } from "../../infrastructure/browser";
import { infrastructureCore } from "../../infrastructure/core";
import { founderSections } from "../../infrastructure/founder";

/** What the installation says of itself, and what listens before anybody else does. */
export const FOUNDATION = [
  studioGuard,
  othersSearch,
  frontendConfig,
  editingMode,
  contentReporting,
  infrastructureCore,
  infrastructureLayer,
  founderSections,
];
