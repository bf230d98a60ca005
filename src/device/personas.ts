import { type Fields, isRecord, listOf, numberOf, recordOf, recordsOf, textOf, textsOf } from "../kit/read";

/** The server's ids are texts. Copies and samples that exist only on this device have whole numbers. */
export type PersonaId = string | number;

/** A persona on this device. Fields that aren't named here are kept unchanged. */
export interface LocalPersona extends Fields {
  id: PersonaId;
  /** The number that the persona had before it was saved to the account. Pages that are still open may use it. */
  formerId?: PersonaId;
  name: string;
  description: string;
  tags: string[];
  traits: string[];
  /** An https address, or empty if the persona has a sample portrait. */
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

/** Null if nothing has been stored yet: some pages then show samples. */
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

/** The persona whose id is in a page's address. There every id is text, and it may be a former one. */
export const personaOfAddress = (store: PersonaStore | null, id: string): LocalPersona | undefined =>
  store?.personas.find((persona) => String(persona.id) === id) ??
  store?.personas.find(({ formerId }) => formerId !== undefined && String(formerId) === id);

/**
 * A persona's picture, and the number of its sample portrait. Personas that exist only on this device have such a
 * portrait, and samples keep theirs when they are saved to the account. All others only have a picture, if any.
 */
export const looksOf = ({ id, formerId, image, portrait }: LocalPersona) => ({
  image,
  portrait: typeof id === "number" || isSampleId(formerId) ? portrait : null,
});

/**
 * The persona's tags. Samples are stored with the tag "Default Persona", which is left out if another one is the
 * default.
 */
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

/** The RPs that were played with a persona, as another device or an older version of the app has stored them. */
export const recentRpsOf = (persona: LocalPersona): { title: string; updated: string }[] =>
  listOf(persona.recentRps)
    .map(recordOf)
    .map(({ title, updated }) => ({ title: textOf(title), updated: textOf(updated) }));
