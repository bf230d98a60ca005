import type { Fields } from "../../kit/read";
import type { CharacterStep } from "./fields";
import type { Found, Provenance } from "./research/record";

/** What a step's page offers to the research panel and to a host. */
export interface CharacterStepPage {
  /** A copy of the character as it is now. */
  getDraft(): Fields;
  /** The facts that the page has fields for. The appearance page leaves out their group. */
  keys: readonly string[];
  /** The same without their group, on the page that also has the name and the description. */
  identityKeys?: readonly string[];
  getBackendItem(): Fields;
  /** False when the device has no room. */
  persist(): boolean;
  /** Shows what is wrong and goes to that field. */
  validate(): boolean;
  /** Writes the approved facts into the character. Throws an error with a sentence for the member when it can't. */
  applyStageResearch(approved: readonly Found[], provenance: Provenance): Fields;
  /** The same for facts of every step. */
  applyResearchFields(found: readonly Found[], provenance: Provenance): Fields;
  rememberStageResearchSource(address: string, sourceName: string): boolean;
}

/** Sent when the page shows the character again, which may then be another one. */
export const CHARACTER_SHOWN = "rerozora:character-shown";

/** The names under which the steps publish their pages. */
export const STEP_PAGES = {
  identity: "RerozoraAdvancedCharacterPreview",
  appearance: "RerozoraAdvancedCharacterAppearance",
  personality: "RerozoraAdvancedCharacterPersonality",
  life: "RerozoraAdvancedCharacterLife",
  rp: "RerozoraAdvancedCharacterRPSkills",
  lore: "RerozoraAdvancedCharacterLore",
} as const satisfies Record<CharacterStep, string>;

declare global {
  interface Window extends Partial<Record<(typeof STEP_PAGES)[CharacterStep], CharacterStepPage>> {
    /** Which step's fields this page may research. */
    RerozoraStageResearchStep?: CharacterStep;
  }
}
