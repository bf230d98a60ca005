import { mergeRecords } from "../../kit/merge";
import { type Fields, isRecord, numberOf, recordOf, textOf } from "../../kit/read";
import { isPersonaId, type LocalPersona, type PersonaId } from "../store/personas";
import { carryToTwins } from "./twins";

export type Method = "simple" | "advanced";

/** The one persona being written on this device. */
export interface PersonaCreatorDraft {
  /** Empty until the member has chosen how to create. */
  mode: Method | "";
  step: number;
  /** What was entered, by both methods alike. The picture stands under `image` alone. */
  data: Fields;
  /** Only while the draft edits a persona that exists. */
  personaId?: PersonaId;
  /** The id that the device still has for it, when the server has given another and the list is yet to be written. */
  replaces?: PersonaId;
  /** When somebody new was sent to the account without an answer: they may have arrived. */
  sent?: string;
  /** Which of the data's fields the member has changed since the edit began. */
  changed: string[];
}

export const DRAFT_KEY = "rerozora-persona-creator-v2";

export const LAST_STEP: Record<Method, number> = { simple: 2, advanced: 6 };

export const EMPTY_DRAFT: PersonaCreatorDraft = { mode: "", step: 0, data: {}, changed: [] };

export function readDraft(value: unknown): PersonaCreatorDraft {
  if (!isRecord(value) || !isRecord(value.data)) return EMPTY_DRAFT;
  const mode = value.mode === "simple" || value.mode === "advanced" ? value.mode : "";
  const ids = Object.entries({ personaId: value.personaId, replaces: value.replaces });
  return {
    mode,
    step: Math.min(Math.max(Math.trunc(numberOf(value.step)), 0), LAST_STEP[mode || "advanced"]),
    data: value.data,
    ...Object.fromEntries(ids.filter(([, id]) => isPersonaId(id))),
    ...(textOf(value.sent) && { sent: textOf(value.sent) }),
    changed: Array.isArray(value.changed) ? value.changed.map(String) : Object.keys(value.data),
  };
}

/** The words of an abandoned edit, for somebody new. */
export function asNewPersona(draft: PersonaCreatorDraft): PersonaCreatorDraft {
  const { mode, step, data, changed } = draft;
  return draft.personaId === undefined ? draft : { mode, step, data, changed };
}

/**
 * The draft that edits this persona. What an earlier, unfinished edit of it changed stays; everything else is as the
 * persona stands now, since its own page can have changed it meanwhile.
 */
export function editOf(persona: LocalPersona, stored: PersonaCreatorDraft): PersonaCreatorDraft {
  const unfinished = String(stored.personaId) === String(persona.id);
  const entered = Object.entries(unfinished ? stored.data : {}).filter(([name]) => stored.changed.includes(name));
  return {
    mode: unfinished && stored.mode ? stored.mode : persona.creationMode === "advanced" ? "advanced" : "simple",
    step: unfinished ? stored.step : 0,
    data: { ...enteredFields(persona), ...Object.fromEntries(entered) },
    personaId: persona.id,
    ...(unfinished && stored.sent && { sent: stored.sent }),
    changed: unfinished ? stored.changed : [],
  };
}

/** What a persona has lived on this device is no matter of the creator, and a new persona never inherits it. */
const NOT_ENTERED = ["id", "created", "favorite", "preferences", "lastUsed", "recentRps", "relatedSetup"];

const PICTURES = ["image_url", "imageUrl", "imageFile", "imageRemoved"];

const enteredFields = (persona: LocalPersona): Fields => ({
  ...without(persona, [...NOT_ENTERED, ...PICTURES]),
  shortDescription: persona.description,
  personalityTraits: persona.traits,
  additionalNotes: textOf(persona.notes),
});

/** Adds what a step reports. Pictures have a way of their own. */
export function withEntered(draft: PersonaCreatorDraft, reported: Fields): PersonaCreatorDraft {
  const entered = carryToTwins(draft.data, without(reported, PICTURES));
  if (Object.keys(entered).length === 0) return draft;
  return changedBy(draft, entered);
}

/** An address, the picture's data, or empty for none. */
export const withPicture = (draft: PersonaCreatorDraft, image: string): PersonaCreatorDraft =>
  image === textOf(draft.data.image) ? draft : changedBy(draft, { image });

const changedBy = (draft: PersonaCreatorDraft, entered: Fields): PersonaCreatorDraft => ({
  ...draft,
  data: mergeRecords(draft.data, entered),
  changed: [...new Set([...draft.changed, ...Object.keys(entered)])],
});

/** The data as the steps expect it. */
export function dataForSteps({ data }: PersonaCreatorDraft): Fields {
  const picture = textOf(data.image);
  return { ...data, age_text: data.age_text || data.age, imageUrl: picture, image_url: picture };
}

export const profileOf = (data: Fields): Fields => recordOf(data.profile);

function without(fields: Fields, names: readonly string[]): Fields {
  return Object.fromEntries(Object.entries(fields).filter(([name]) => !names.includes(name)));
}
