import { type DraftValues, savePendingDrafts } from "../../backend/pending-drafts";
import { freshSuffix } from "../../backend/recovery-copies";
import { PERSONA_DRAFT_KEYS } from "../../backend/transport/account-keys";
import { type Changes, changesBetween } from "../../creators/shared/changes";
import { keptByPage, keptDraft, keptPicture } from "../../creators/shared/kept-draft";
import type { Method } from "../../creators/shared/methods";
import { isFilled } from "../../creators/shared/same-words";
import {
  type LocalPersona,
  PERSONAS_KEY,
  personaOfAddress,
  readPersona,
  readPersonaStore,
} from "../../device/personas";
import { valueAt } from "../../kit/field-paths";
import { type Fields, isRecord, looseTextOf, numberOf, recordOf, textOf } from "../../kit/read";
import { readJson, type Store } from "../../kit/storage";
import { changedFrom, editableFields, inSync, stepData, withTexts } from "../persona-record";
import { LAST_STEP, type Route } from "./routes";

/** What a member has written of a persona, and where they were. */
export interface PersonaDraft extends Fields {
  /** Empty until something has been written. */
  mode: Method | "";
  step: number;
  /** Of somebody new all there is; of a persona that exists only what was changed. */
  data: Fields;
  updated: string;
  /** When somebody new was sent to the account without an answer: they may have arrived. */
  sent?: string;
  /**
   * What the edited persona said where it was changed. Another device may save it meanwhile, and its words arrive here.
   */
  before?: Fields;
  /** The edited persona as they were when this was written. Another device may delete them meanwhile. */
  whole?: Fields;
  /** What it said when it was last sent, without an answer perhaps, and when, as the persona notes it. */
  tried?: { at: string; data: Fields };
  /** The id that the account has given, while the list on the device is yet to be written. */
  savedAs?: string;
  /** Whether somebody new has taken these words over already. */
  isTakenOver?: boolean;
}

/**
 * A persona that is being written. Somebody new stands in the place "", each edit in a place named by its persona's id,
 * so that they never meet. Drafts that had to give way wait in places of their own.
 */
export interface PersonaInProgress {
  readonly place: string;
  /** The persona that is edited, as it stands now, or as it was last seen before another device deleted it. */
  edited(): LocalPersona | undefined;
  now(): PersonaDraft;
  /** The persona as it would be saved. */
  data(): Fields;
  /** Its data, its address, or empty for none. */
  picture(): string;
  /** Null while the persona keeps the picture that it has. */
  chosenPicture(): string | null;
  /** These answer whether the device had room. What it refused stays in the page and goes with the next change. */
  enter(changes: Changes, route: Route): boolean;
  changePicture(picture: string): boolean;
  note(notes: Partial<PersonaDraft>): boolean;
  discard(): void;
}

const [DRAFT_KEY, PICTURE_KEY] = PERSONA_DRAFT_KEYS;

const keyAt = (key: string, place: string) => (place ? `${key}.${place}` : key);

/** Whether a key of the device belongs to a persona in progress, or to those that exist. */
export const isOfDrafts = (key: string): boolean =>
  [DRAFT_KEY, PICTURE_KEY, PERSONAS_KEY].some((name) => key.startsWith(name));

export function personaInProgress(device: Store, place: string): PersonaInProgress {
  const draft = keptDraft(device, keyAt(DRAFT_KEY, place), readDraft);
  const picture = keptPicture(device, keyAt(PICTURE_KEY, place));
  const seen = keptByPage<LocalPersona | undefined>(device, undefined);
  function edited(): LocalPersona | undefined {
    if (!place) return undefined;
    const { whole } = draft.now();
    const last = seen.now() ?? (whole && readPersona(whole));
    const persona = personaOfAddress(readJson(device, PERSONAS_KEY, readPersonaStore), String(last?.id ?? place));
    if (persona) seen.keep(persona);
    return persona ?? last;
  }
  /**
   * What is to be known of the persona later on: all of it, and what it says where it is changed for the first time.
   */
  function before(places: Iterable<string>): [string, unknown][] {
    const persona = edited();
    if (!persona) return [];
    const noted = recordOf(draft.now().before);
    const first = [...places].filter((each) => valueAt(noted, each) === undefined);
    const said = first.length > 0 ? editableFields(persona) : {};
    const { relatedSetup: _, ...whole } = persona;
    return [
      ["whole", whole],
      ...first.map((each): [string, unknown] => [`before.${each}`, valueAt(said, each) ?? null]),
    ];
  }
  return {
    place,
    edited,
    now: draft.now,
    data() {
      const persona = edited();
      const words = draft.now().data;
      return persona ? withTexts(stepData(persona), words) : inSync(words);
    },
    picture: () => picture.now() ?? edited()?.image ?? textOf(draft.now().data.image),
    chosenPicture: picture.now,
    changePicture(address) {
      const had = before(["image"]);
      if (had.length > 0) draft.change(new Map(had));
      return picture.change(address);
    },
    enter: (changes, route) =>
      draft.change(
        new Map([
          ...Object.entries({ ...route, updated: new Date().toISOString() }),
          ...before(changes.keys()),
          ...[...changes].map(([path, value]) => [`data.${path}`, value] as const),
        ]),
      ),
    note: (notes) => draft.change(new Map(Object.entries(notes))),
    discard() {
      seen.drop();
      draft.discard();
      picture.discard();
    },
  };
}

/** Everybody who is being written on this device, the latest first. */
export const personasInProgress = (device: Store): PersonaInProgress[] =>
  device
    .keys()
    .filter((key) => key === DRAFT_KEY || key.startsWith(`${DRAFT_KEY}.`))
    .map((key) => personaInProgress(device, key.slice(DRAFT_KEY.length + 1)))
    .filter((each) => each.now().mode && (each.edited() || each.picture() || isFilled(each.now().data)))
    .sort((one, other) => other.now().updated.localeCompare(one.now().updated));

/**
 * The draft that a page's address names. An id that nothing is known of means somebody new. Nobody has two: one that
 * was begun before its persona had an id of the account goes on.
 */
export function personaAt(device: Store, id: string): PersonaInProgress {
  const { id: own = "", formerId = "" } = personaInProgress(device, id).edited() ?? {};
  const begun = [id, String(formerId)].map((place) => personaInProgress(device, place));
  return begun.find(({ place, now }) => place && now().mode) ?? personaInProgress(device, String(own));
}

/** Makes room for another new persona. False when the device has no room for that, and nothing has moved. */
export function storePendingPersona(device: Store): boolean {
  const values = [DRAFT_KEY, PICTURE_KEY].map((key) => [key, device.read(key) ?? ""]);
  if (!shelve(device, Object.fromEntries(values))) return false;
  personaInProgress(device, "").discard();
  return true;
}

/** Members who signed in while they were writing find their older draft beside it. */
export const takePendingDrafts = (device: Store): void =>
  savePendingDrafts(device, DRAFT_KEY, (values) => shelve(device, values));

function shelve(device: Store, values: DraftValues): boolean {
  const place = freshSuffix();
  const written = Object.entries(values).flatMap(([key, text]) =>
    text ? [{ key: keyAt(key.startsWith(PICTURE_KEY) ? PICTURE_KEY : DRAFT_KEY, place), text }] : [],
  );
  const isKept = written.every(({ key, text }) => device.write(key, text));
  if (!isKept) for (const { key } of written) device.remove(key);
  return isKept;
}

/**
 * Somebody new begins with the words of an edit that was left, once, and only with those that the member changed and
 * that the chosen method shows: nobody inherits what they can't see.
 */
export function takeOverTexts(device: Store, somebodyNew: PersonaInProgress, mode: Method): void {
  const left = personasInProgress(device).find((each) => each.edited() && !each.now().isTakenOver);
  if (!left) return;
  const { profile, pronouns, occupation, ...words } = left.now().data;
  const shown = mode === "simple" ? words : left.now().data;
  if (somebodyNew.enter(new Map(Object.entries(shown)), { mode, step: 0 })) left.note({ isTakenOver: true });
}

function readDraft(value: unknown): PersonaDraft {
  const { personaId: _, ...draft } = recordOf(value);
  const mode = draft.mode === "simple" || draft.mode === "advanced" ? draft.mode : "";
  return {
    ...draft,
    mode: isRecord(draft.data) ? mode : "",
    step: Math.min(Math.max(Math.trunc(numberOf(draft.step)), 0), LAST_STEP[mode || "advanced"]),
    data: recordOf(draft.data),
    updated: textOf(draft.updated),
  };
}

/**
 * Edits were once whole copies of their persona, in the place of somebody new. What was changed there moves to the
 * edit's own place, beneath what has been written in that since. Of a persona who is gone the copy is all there is: it
 * stays, as somebody new.
 */
export function moveOldEdit(device: Store): void {
  const id = looseTextOf(readJson(device, DRAFT_KEY, recordOf).personaId);
  const edit = personaInProgress(device, id);
  const persona = id && edit.edited();
  if (!persona) return;
  const copy = personaInProgress(device, "");
  const { data, mode, step } = copy.now();
  const words = new Map([...changedFrom(persona, data), ...changesBetween({}, edit.now().data)]);
  const picture = copy.picture();
  // An address is only the one that the persona had.
  const isChosen = typeof data.image === "string" && picture !== persona.image && !picture.startsWith("https:");
  const isMoved =
    (words.size === 0 || edit.enter(words, { mode: mode || "simple", step })) &&
    (!isChosen || edit.picture() !== persona.image || edit.changePicture(picture));
  if (isMoved) copy.discard();
}
