import { type Fields, isRecord, listOf, numberOf, recordOf, recordsOf, textOf, textsOf } from "../kit/read";

/** The server's ids are texts. Copies and samples, which only this device knows, have whole numbers. */
export type PersonaId = string | number;

/** A persona on this device. Fields that aren't named here are carried along untouched. */
export interface LocalPersona extends Fields {
  id: PersonaId;
  /** The number of a copy or a sample that was saved since. Pages that are still open know it by that. */
  formerId?: PersonaId;
  name: string;
  description: string;
  tags: string[];
  traits: string[];
  /** An https address, or empty while one of the sample portraits stands in. */
  image: string;
  portrait: number;
  favorite: boolean;
}

export interface PersonaStore {
  personas: LocalPersona[];
  defaultId: PersonaId | null;
  /** Last used first. */
  recent: PersonaId[];
}

export const PERSONAS_KEY = "rerozora-personas";

export const NO_PERSONAS: PersonaStore = { personas: [], defaultId: null, recent: [] };

/** Null while nothing has been stored: some pages then show samples. */
export function readPersonaStore(value: unknown): PersonaStore | null {
  if (!isRecord(value)) return null;
  return {
    personas: recordsOf(value.personas)
      .filter((row) => isPersonaId(row.id))
      .map(readPersona),
    defaultId: isPersonaId(value.defaultId) ? value.defaultId : null,
    recent: listOf(value.recent).filter(isPersonaId),
  };
}

/** The persona that an address names, by its former id perhaps: there every id is text. */
export const personaOfAddress = (store: PersonaStore | null, id: string): LocalPersona | undefined =>
  store?.personas.find((persona) => String(persona.id) === id) ??
  store?.personas.find(({ formerId }) => formerId !== undefined && String(formerId) === id);

/**
 * Samples are drawn, and keep their face when they become somebody's own. Whoever else the account has is nobody's
 * likeness until they have a picture.
 */
export const looksOf = ({ id, formerId, image, portrait }: LocalPersona) => ({
  image,
  portrait: typeof id === "number" || isSampleId(formerId) ? portrait : null,
});

/** A sample is tagged as the default, which somebody else may have become since. */
export const tagsOf = ({ tags }: LocalPersona, isDefault: boolean): string[] =>
  tags.filter((tag) => isDefault || tag !== "Default Persona");

const SAMPLES = 5;
const isSampleId = (id: unknown): boolean => typeof id === "number" && id < SAMPLES;

const isPersonaId = (value: unknown): value is PersonaId =>
  typeof value === "number" || (typeof value === "string" && value !== "");

export function readPersona(row: Fields): LocalPersona {
  return {
    ...row,
    id: row.id as PersonaId,
    name: textOf(row.name),
    description: textOf(row.description),
    tags: textsOf(row.tags),
    traits: textsOf(row.traits),
    image: textOf(row.image),
    portrait: numberOf(row.portrait),
    favorite: row.favorite === true,
  };
}

/** RPs played with a persona, as some other device or version noted them. */
export const recentRpsOf = (persona: LocalPersona): { title: string; updated: string }[] =>
  listOf(persona.recentRps)
    .map(recordOf)
    .map(({ title, updated }) => ({ title: textOf(title), updated: textOf(updated) }));
