import { isUnchanged, nextVersion } from "../../backend/cloud-sync/versions";
import { CHARACTER_DRAFT_KEYS } from "../../backend/transport/account-keys";
import { sameJson } from "../../kit/json";
import { valueAt } from "../../kit/places";
import { type Fields, isRecord, recordOf, textOf } from "../../kit/read";
import { readJson, type Store, writeJson } from "../../kit/storage";
import { type DraftDesk, draftDesk } from "../drafts/draft-desk";
import { withChanges } from "../shared/changes";
import { type KeptDraft, keptRecord } from "../shared/kept-draft";
import type { Method } from "../shared/methods";
import { hasSameWords, isFilled } from "../shared/same-words";
import { charactersOf, draftOfStored, storedCharacter } from "./stored";

/*
 * The character that is being written lies in two records: the simple page has its name and description, the six steps
 * have the whole sheet. Everybody else sees one character.
 */
const [SIMPLE_KEY, SHEET_KEY, PICTURE_KEY] = CHARACTER_DRAFT_KEYS;
export const CHARACTERS_ASIDE_KEY = "rerozora.preview.character.savedDrafts.v1";

/** What both records hold. The last two note other versions (`versions.ts`). */
const SHARED = ["id", "title", "description", "updated", "over", "image", "localPicture"];

export const characterNow = (device: Store): Fields =>
  latestOf(readWords(device, SIMPLE_KEY), readWords(device, SHEET_KEY));

/** The character with its latest words, in whichever of the two records they were written. */
export function latestOf(simple: Fields, sheet: Fields): Fields {
  if (!sheet.id) return simple;
  const isOutdated = sheet.id === simple.id && textOf(simple.updated) > textOf(sheet.updated);
  return isOutdated ? calledInFull({ ...sheet, ...only(SHARED, simple) }, sheet.title) : sheet;
}

/** The draft as one of the two ways to write changes it: the simple page leaves the sheet as it is. */
export const characterDraft = (device: Store, method: Method): KeptDraft<Fields> =>
  keptRecord(device, recordOf, {
    now: () => characterNow(device),
    write(character) {
      const older = readWords(device, SIMPLE_KEY);
      const sheet = method === "advanced" ? { fields: {}, ...character } : character;
      const whole = calledInFull(sheet, older.title);
      // What says the same is the same version.
      const isSame = character.updated && sameJson(characterWords(characterNow(device)), characterWords(whole));
      const version = isSame ? {} : nextVersion(character);
      const written = { ...whole, id: character.id || freshId(), mode: method, ...version };
      if (method === "advanced" && !writeJson(device, SHEET_KEY, written)) return false;
      const simple = { ...older, ...only([...SHARED, "mode"], written) };
      return writeJson(device, SIMPLE_KEY, simple) || method === "advanced";
    },
    discard: () => void putDown(device, null),
  });

/** All characters that are being written on this device. */
export const characterDesk = (device: Store): DraftDesk =>
  draftDesk(
    device,
    {
      current: [SIMPLE_KEY, SHEET_KEY],
      picture: PICTURE_KEY,
      saved: [{ key: CHARACTERS_ASIDE_KEY }],
    },
    {
      now: () => characterNow(device),
      write: (draft) => putDown(device, draft),
      isEmpty,
      hasSameWords: (one, other) => hasSameWords(one, other, NOTES),
      rows: () => charactersOf(device),
      draftOf: draftOfStored,
      freshId,
    },
  );

/** Puts a character of the device's library on the desk. False when the device has no room. */
export const editStoredCharacter = (device: Store, row: Fields): boolean => characterDesk(device).edit(row);

/** Each word under one name, for comparing. */
export const characterWords = (character: Fields): Fields =>
  Object.fromEntries(
    Object.entries(calledInFull({ fields: {}, ...character }, character.title)).filter(
      ([name]) => !NOTES.includes(name),
    ),
  );

/**
 * Whoever creates a character begins with empty pages, unless the last one lies nowhere else yet. False when the device
 * has no room to put aside what was changed in one that is saved.
 */
export function beginCharacter(device: Store): boolean {
  const desk = characterDesk(device);
  const draft = characterNow(device);
  return draft.story || isUnchanged(draft) || storedCharacter(device, draft) ? desk.open(null) : true;
}

/**
 * Older versions could leave two characters in the two records. The one that the page doesn't show goes among the saved
 * drafts.
 */
export function partCharacters(device: Store, shown: Method): boolean {
  movePicture(device);
  const simple = readWords(device, SIMPLE_KEY);
  const sheet = readWords(device, SHEET_KEY);
  if (!simple.id || !sheet.id || simple.id === sheet.id) return true;
  const [kept, other] = shown === "simple" ? [simple, sheet] : [sheet, simple];
  return characterDesk(device).addDraft(other, "") && putDown(device, kept);
}

/** Who has no other name is called the same in full, also after being given another. */
function calledInFull(character: Fields, before: unknown): Fields {
  const inFull = valueAt(character, FULL_NAME);
  const isSame = !inFull || inFull === before;
  return isRecord(character.fields) && isSame && (character.title || inFull)
    ? withChanges(character, new Map([[FULL_NAME, character.title]]))
    : character;
}

export const FULL_NAME = "fields.identity.full_name";

function putDown(device: Store, draft: Fields | null): boolean {
  if (!draft) return device.remove(SIMPLE_KEY) && device.remove(SHEET_KEY);
  if (!isRecord(draft.fields)) return device.remove(SHEET_KEY) && writeJson(device, SIMPLE_KEY, draft);
  return writeJson(device, SHEET_KEY, draft) && writeJson(device, SIMPLE_KEY, only([...SHARED, "mode"], draft));
}

/** A picture once stood in the words too, or there alone; it has its own place. */
function movePicture(device: Store): void {
  if (device.read(PICTURE_KEY) !== null) return;
  const portraits = [SHEET_KEY, SIMPLE_KEY].map((key) => textOf(readJson(device, key, recordOf).localPortrait));
  const portrait = portraits.find(Boolean);
  if (portrait) device.write(PICTURE_KEY, portrait);
}

function readWords(device: Store, key: string): Fields {
  const { localPortrait: _, ...words } = readJson(device, key, recordOf);
  return words;
}

const isEmpty = ({ title, description, appearance_overview, fields }: Fields, picture: string): boolean =>
  !picture && ![title, description, appearance_overview, fields].some(isFilled);

/** What a draft notes besides its words. */
const NOTES = [...SHARED.slice(3), "id", "mode", "payload", "story"];

const only = (names: readonly string[], fields: Fields): Fields =>
  Object.fromEntries(names.flatMap((name) => (fields[name] === undefined ? [] : [[name, fields[name]]])));

export const freshId = (): string =>
  `character-${Date.now().toString(36)}-${Math.random().toString(36).slice(2, 8).padEnd(6, "0")}`;
