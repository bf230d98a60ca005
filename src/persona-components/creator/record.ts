import { type Fields, recordOf, textOf, textsOf, wordOf } from "../../kit/read";
import { minorAge, NOT_ADULT } from "../age-rules";
import type { LocalPersona, PersonaId } from "../store/personas";
import { type PersonaCreatorDraft, profileOf } from "./draft";

/** The persona as the draft describes it. `id` is the one it had, or a passing one until the server has named it. */
export function personaOf({ data, mode }: PersonaCreatorDraft, id: PersonaId, now: Date): LocalPersona {
  return {
    ...data,
    id,
    name: textOf(data.name).trim(),
    description: textOf(data.shortDescription) || textOf(data.description),
    tags: textsOf(data.tags),
    traits: textsOf(data.personalityTraits ?? data.traits),
    backstory: textOf(data.backstory),
    notes: textOf(data.additionalNotes) || textOf(data.notes),
    age: ageOf(data),
    image: textOf(data.image),
    favorite: false,
    portrait: typeof data.portrait === "number" ? data.portrait : 1,
    creationMode: mode || "simple",
    created: now.toISOString(),
  };
}

/** What keeps the draft from being saved, or an empty text. */
export function refusalOf({ data, mode }: PersonaCreatorDraft): string {
  if (!textOf(data.name).trim()) return "Add a name before saving.";
  const ages = [ageOf(data), wordOf(recordOf(profileOf(data).identity).age)];
  const refusal = ages.map(minorAge).find(Boolean) ?? "";
  return refusal && mode === "simple" ? NOT_ADULT : refusal;
}

const ageOf = (data: Fields): string => wordOf(data.age_text).trim() || wordOf(data.age).trim();
