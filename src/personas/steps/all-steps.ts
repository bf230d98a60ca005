import { personaSelection } from "../../creators/shared/method-choice";
import { advancedAppearance } from "./advanced-appearance";
import { advancedIdentity } from "./advanced-identity";
import { advancedLife } from "./advanced-life";
import { advancedLore } from "./advanced-lore";
import { advancedPersonality } from "./advanced-personality";
import { advancedProgress } from "./advanced-progress";
import { advancedRpSkills } from "./advanced-rp-skills";
import { simpleAppearance } from "./simple-appearance";
import { simpleBasic } from "./simple-basic";
import { simplePersonality } from "./simple-personality";

/** Everything that the persona creator mounts. */
export const personaSteps = [
  personaSelection,
  simpleBasic,
  simpleAppearance,
  simplePersonality,
  advancedIdentity,
  advancedAppearance,
  advancedPersonality,
  advancedLife,
  advancedRpSkills,
  advancedLore,
  advancedProgress,
];
