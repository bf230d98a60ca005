import { type DraftValues, savePendingDrafts } from "../../backend/pending-drafts";
import { freshSuffix } from "../../backend/recovery-copies";
import { PERSONA_DRAFT_KEYS } from "../../backend/transport/account-keys";
import { type Changes, changesBetween } from "../../creators/shared/changes";
import { createPageValue, currentDraft, draftPicture } from "../../creators/shared/current-draft";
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
import { alignFacts, changedFrom, editableFields, stepData, withEdits } from "../persona-record";
import { LAST_STEP, type Route } from "./routes";

/** The draft of a persona, as it is stored. */
export interface StoredDraft extends Fields {
  /** Empty until the member has written something. */
  mode: Method | "";
  step: number;
  /** All fields of a new persona. When a saved persona is edited, only the changed fields. */
  data: Fields;
  updated: string;
  /** When a new persona was sent to the account. As long as this is set, it may have been saved without an answer. */
  sent?: string;
  /** What the saved persona had in the changed fields before. Another device may have saved other values since. */
  before?: Fields;
  /** The saved persona as this device last had it, in case another device deletes it. */
  whole?: Fields;
  /** The data that was last sent, even if no answer came, and the `updated` time that it was sent with. */
  tried?: { at: string; data: Fields };
  /** The id that the account has given the persona, until the device's list has it too. */
  savedAs?: string;
  /** Whether a new persona has already started with these texts. */
  isTakenOver?: boolean;
}

/**
 * A draft on this device. The draft of a new persona is stored at the place "", and the edit of a saved persona at its
 * id. When another new persona is started, an unconfirmed draft moves to a place of its own.
 */
export interface PersonaDraft {
  readonly place: string;
  /** The saved persona that is edited, even if another device has deleted it since. Undefined for a new persona. */
  edited(): LocalPersona | undefined;
  now(): StoredDraft;
  /** The persona's data as it would be saved. */
  data(): Fields;
  /** The picture's data or its address. Empty if there is none. */
  picture(): string;
  /** The picture if it was changed in this draft, otherwise null. */
  chosenPicture(): string | null;
  /**
   * Like the two functions below, returns whether the device had room. If not, the page keeps the change and stores it
   * with the next one.
   */
  enter(changes: Changes, route: Route): boolean;
  changePicture(picture: string): boolean;
  update(fields: Partial<StoredDraft>): boolean;
  discard(): void;
}

const [DRAFT_KEY, PICTURE_KEY] = PERSONA_DRAFT_KEYS;

const keyAt = (key: string, place: string) => (place ? `${key}.${place}` : key);

/** Whether the creator shows what is stored under this key: drafts, or the saved personas. */
export const isCreatorKey = (key: string): boolean =>
  [DRAFT_KEY, PICTURE_KEY, PERSONAS_KEY].some((name) => key.startsWith(name));

export function draftAt(device: Store, place: string): PersonaDraft {
  const draft = currentDraft(device, keyAt(DRAFT_KEY, place), readDraft);
  const picture = draftPicture(device, keyAt(PICTURE_KEY, place));
  const lastSeen = createPageValue<LocalPersona | undefined>(device, undefined);
  function edited(): LocalPersona | undefined {
    if (!place) return undefined;
    const { whole } = draft.now();
    const last = lastSeen.now() ?? (whole && readPersona(whole));
    const persona = personaOfAddress(readJson(device, PERSONAS_KEY, readPersonaStore), String(last?.id ?? place));
    if (persona) lastSeen.keep(persona);
    return persona ?? last;
  }
  /**
   * Returns the changes that store the saved persona with the draft: all of it, and its values at the places that are
   * changed for the first time.
   */
  function rememberSaved(places: Iterable<string>): [string, unknown][] {
    const persona = edited();
    if (!persona) return [];
    const before = recordOf(draft.now().before);
    const newPlaces = [...places].filter((each) => valueAt(before, each) === undefined);
    const fields = newPlaces.length > 0 ? editableFields(persona) : {};
    const { relatedSetup: _, ...whole } = persona;
    return [
      ["whole", whole],
      ...newPlaces.map((each): [string, unknown] => [`before.${each}`, valueAt(fields, each) ?? null]),
    ];
  }
  return {
    place,
    edited,
    now: draft.now,
    data() {
      const persona = edited();
      const { data } = draft.now();
      return persona ? withEdits(stepData(persona), data) : alignFacts(data);
    },
    picture: () => picture.now() ?? edited()?.image ?? textOf(draft.now().data.image),
    chosenPicture: picture.now,
    changePicture(address) {
      const saved = rememberSaved(["image"]);
      if (saved.length > 0) draft.change(new Map(saved));
      return picture.change(address);
    },
    enter: (changes, route) =>
      draft.change(
        new Map([
          ...Object.entries({ ...route, updated: new Date().toISOString() }),
          ...rememberSaved(changes.keys()),
          ...[...changes].map(([path, value]) => [`data.${path}`, value] as const),
        ]),
      ),
    update: (fields) => draft.change(new Map(Object.entries(fields))),
    discard() {
      lastSeen.drop();
      draft.discard();
      picture.discard();
    },
  };
}

/** Returns the drafts on this device in which something was written, the latest first. */
export const listDrafts = (device: Store): PersonaDraft[] =>
  device
    .keys()
    .filter((key) => key === DRAFT_KEY || key.startsWith(`${DRAFT_KEY}.`))
    .map((key) => draftAt(device, key.slice(DRAFT_KEY.length + 1)))
    .filter((each) => each.now().mode && (each.edited() || each.picture() || isFilled(each.now().data)))
    .sort((one, other) => other.now().updated.localeCompare(one.now().updated));

/**
 * Returns the draft for the id in a page's address. If no persona has this id, it is the draft of a new one. An edit
 * that was started before the persona had an id of the account is continued.
 */
export function findDraft(device: Store, id: string): PersonaDraft {
  const { id: currentId = "", formerId = "" } = draftAt(device, id).edited() ?? {};
  const started = [id, String(formerId)].map((place) => draftAt(device, place));
  return started.find(({ place, now }) => place && now().mode) ?? draftAt(device, String(currentId));
}

/**
 * Moves the draft of a new persona to a place of its own, so that another one can be started. Returns false if the
 * device has no room: then nothing has moved.
 */
export function makeRoomForNewPersona(device: Store): boolean {
  const values = [DRAFT_KEY, PICTURE_KEY].map((key) => [key, device.read(key) ?? ""]);
  if (!storeSeparately(device, Object.fromEntries(values))) return false;
  draftAt(device, "").discard();
  return true;
}

/** Adds the drafts that were set aside when their member signed in. */
export const takePendingDrafts = (device: Store): void =>
  savePendingDrafts(device, DRAFT_KEY, (values) => storeSeparately(device, values));

function storeSeparately(device: Store, values: DraftValues): boolean {
  const place = freshSuffix();
  const written = Object.entries(values).flatMap(([key, text]) =>
    text ? [{ key: keyAt(key.startsWith(PICTURE_KEY) ? PICTURE_KEY : DRAFT_KEY, place), text }] : [],
  );
  const isKept = written.every(({ key, text }) => device.write(key, text));
  if (!isKept) for (const { key } of written) device.remove(key);
  return isKept;
}

/**
 * Starts a new persona with the texts of an unfinished edit. Each edit is used only once, and simple creation leaves
 * out the fields that it doesn't show.
 */
export function takeOverTexts(device: Store, newDraft: PersonaDraft, mode: Method): void {
  const edit = listDrafts(device).find((each) => each.edited() && !each.now().isTakenOver);
  if (!edit) return;
  const { profile, pronouns, occupation, ...simple } = edit.now().data;
  const shown = mode === "simple" ? simple : edit.now().data;
  if (newDraft.enter(new Map(Object.entries(shown)), { mode, step: 0 })) edit.update({ isTakenOver: true });
}

function readDraft(value: unknown): StoredDraft {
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
 * Older versions of the app stored an edit as a copy of its persona, at the place of a new persona's draft. This moves
 * the changed fields to the edit's own place, where newer changes take precedence. If the persona no longer exists, the
 * copy stays as the draft of a new one.
 */
export function moveOlderEdit(device: Store): void {
  const id = looseTextOf(readJson(device, DRAFT_KEY, recordOf).personaId);
  const edit = draftAt(device, id);
  const persona = id && edit.edited();
  if (!persona) return;
  const copy = draftAt(device, "");
  const { data, mode, step } = copy.now();
  const changes = new Map([...changedFrom(persona, data), ...changesBetween({}, edit.now().data)]);
  const picture = copy.picture();
  // An address is the picture that the persona already had.
  const isChosen = typeof data.image === "string" && picture !== persona.image && !picture.startsWith("https:");
  const isMoved =
    (changes.size === 0 || edit.enter(changes, { mode: mode || "simple", step })) &&
    (!isChosen || edit.picture() !== persona.image || edit.changePicture(picture));
  if (isMoved) copy.discard();
}
