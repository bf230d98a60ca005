import type { Fields } from "../../kit/read";
import type { CharacterStep } from "./fields";
import type { Found, Provenance } from "./research/record";

/** What a step's page offers to whoever researches its fields, and to a host. */
export interface CharacterStepPage {
  /** A copy of the character as it is now. */
  getDraft(): Fields;
  /** The facts that the page asks for; those of the appearance without their group. */
  keys: readonly string[];
  /** The same without their group, where the page has a name and description besides. */
  identityKeys?: readonly string[];
  getBackendItem(): Fields;
  /** False when the device has no room. */
  persist(): boolean;
  /** Says what is wrong, and leads to it. */
  validate(): boolean;
  /** Takes over what the member has approved. Fails, with a sentence for them, when it can't. */
  applyStageResearch(approved: readonly Found[], provenance: Provenance): Fields;
  /** The same for facts of every step. */
  applyResearchFields(found: readonly Found[], provenance: Provenance): Fields;
  rememberStageResearchSource(address: string, sourceName: string): boolean;
}

/** Heard when the page shows the character anew: it may be another one. */
export const CHARACTER_SHOWN = "rerozora:character-shown";

/** The pages' names for whoever looks them up. */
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
