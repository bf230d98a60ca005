import type { CharacterStep } from "../fields";

/** A made-up character, to show what suggestions look like before any research. */
export const STAGE_SAMPLES: Readonly<Record<CharacterStep, Readonly<Record<string, unknown>>>> = {
  identity: { "identity.aliases": ["Lark"], "identity.occupation": "Keeper of a night library" },
  appearance: { "appearance.hair_color": "Copper, greying early", "appearance.eye_color": "Sea green" },
  personality: {
    "personality_profile.traits": ["Curious", "Loyal"],
    "preferences.hobbies": "Mending old music boxes",
  },
  life: { "relationships.family": "A twin sister who sails", "current_life.pets": "A crow that comes and goes" },
  rp: {
    "rp_behavior.speech_style": "Soft, and never in a hurry",
    "knowledge_skills.talents": "Finds any book by its smell",
  },
  lore: {
    "lore.species": "Human, as far as anyone knows",
    "continuity.secrets": "The library has a door that she never opens",
  },
};
