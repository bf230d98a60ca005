import type { LocalPersona, PersonaStore } from "../../device/personas";

const sample = (
  id: number,
  name: string,
  description: string,
  tags: string[],
  portrait: number,
  favorite = false,
): LocalPersona => ({ id, name, description, tags, traits: [], image: "", portrait, favorite });

/** Shown to a member who has no personas yet. */
export const SAMPLE_PERSONAS: PersonaStore = {
  personas: [
    sample(0, "Liora", "Warm, observant, emotionally strong.", ["Original", "Default Persona"], 1, true),
    sample(1, "Tamsin", "Restless, quick-witted, brave.", ["Fantasy", "Explorer"], 5),
    sample(2, "Isolde", "Graceful, guarded, devoted.", ["Romantic", "Noble"], 1, true),
    sample(3, "Noor", "Grounded, dry-humoured, loyal.", ["Modern", "Realistic"], 6),
    sample(4, "Wren", "Gentle, patient, quietly stubborn.", ["Soft Fantasy", "Healer"], 3),
  ],
  defaultId: 0,
  recent: [],
};

/** A sample stays an example until its text is edited. Starring or choosing one doesn't count. */
export const isExample = ({ id, name, description }: LocalPersona): boolean =>
  SAMPLE_PERSONAS.personas.some((each) => each.id === id && each.name === name && each.description === description);
