import { isUnchanged, nextVersion } from "../../backend/cloud-sync/versions";
import { OLDER_NOTES } from "../../backend/cloud-sync/words";
import { CHARACTER_DRAFT_KEYS } from "../../backend/transport/account-keys";
import { valueAt } from "../../kit/field-paths";
import { sameJson } from "../../kit/json";
import { type Fields, isRecord, recordOf, textOf } from "../../kit/read";
import { readJson, type Store, writeJson } from "../../kit/storage";
import { type DraftDesk, draftDesk } from "../drafts/draft-desk";
import { updateOlderDrafts } from "../drafts/older-drafts";
import { withChanges } from "../shared/changes";
import { type CurrentDraft, currentDraftIn } from "../shared/current-draft";
import type { Method } from "../shared/methods";
import { hasSameWords, isFilled } from "../shared/same-words";
import { charactersOf, draftOfStored, storedCharacter } from "./stored";

/*
 * The current character draft is stored in two records: one for the simple page, with the name and description, and one
 * for the six steps, with the whole sheet. This module joins them, so other code sees one draft.
 */
const [SIMPLE_KEY, SHEET_KEY, PICTURE_KEY] = CHARACTER_DRAFT_KEYS;
export const SAVED_CHARACTERS_KEY = "rerozora.preview.character.savedDrafts.v1";

/** The fields that both records have. */
const SHARED = ["id", "title", "description", "updated", "over", "image", "localPicture", ...OLDER_NOTES];

export const characterNow = (device: Store): Fields =>
  latestOf(readWithoutPicture(device, SIMPLE_KEY), readWithoutPicture(device, SHEET_KEY));

/** Returns the draft with the latest text from both records. */
export function latestOf(simple: Fields, sheet: Fields): Fields {
  if (!sheet.id) return simple;
  const isOutdated = sheet.id === simple.id && textOf(simple.updated) > textOf(sheet.updated);
  return isOutdated ? withFullName({ ...sheet, ...only(SHARED, simple) }, sheet.title) : sheet;
}

/** The current draft, for the simple page or for the steps. The simple page doesn't change the sheet. */
export const characterDraft = (device: Store, method: Method): CurrentDraft<Fields> =>
  currentDraftIn(device, recordOf, {
    now: () => characterNow(device),
    write(character) {
      if (!separateCharacters(device, method)) return false;
      const older = readWithoutPicture(device, SIMPLE_KEY);
      const sheet = method === "advanced" ? { fields: {}, ...character } : character;
      const whole = withFullName(sheet, older.title);
      // A draft with the same text stays the same version.
      const isSame = character.updated && sameJson(characterText(characterNow(device)), characterText(whole));
      const version = isSame ? {} : nextVersion(character);
      const written = { ...whole, id: character.id || freshId(), mode: method, ...version };
      if (method === "advanced" && !writeJson(device, SHEET_KEY, written)) return false;
      const simple = { ...older, ...only([...SHARED, "mode"], written) };
      return writeJson(device, SIMPLE_KEY, simple) || method === "advanced";
    },
    discard: () => void writeRecords(device, null),
  });

/** The current character draft and the saved ones. */
export function characterDesk(device: Store): DraftDesk {
  separateCharacters(device, "advanced");
  updateOlderDrafts(...deskParts(device));
  return basicDesk(device);
}

const basicDesk = (device: Store): DraftDesk => draftDesk(...deskParts(device));

const deskParts = (device: Store): Parameters<typeof draftDesk> => [
  device,
  {
    current: [SIMPLE_KEY, SHEET_KEY],
    picture: PICTURE_KEY,
    saved: [{ key: SAVED_CHARACTERS_KEY }],
  },
  {
    now: () => characterNow(device),
    write: (draft) => separateCharacters(device, "advanced") && writeRecords(device, draft),
    isEmpty,
    hasSameWords: (one, other) => hasSameWords(one, other, NOTES),
    rows: () => charactersOf(device),
    draftOf: draftOfStored,
    freshId,
  },
];

/** Returns the member's text without other fields, to compare two drafts. */
export const characterText = (character: Fields): Fields =>
  Object.fromEntries(
    Object.entries(withFullName({ fields: {}, ...character }, character.title)).filter(
      ([name]) => !NOTES.includes(name),
    ),
  );

/**
 * Begins a new character. A current draft that wasn't saved anywhere yet stays open instead. Returns false if the
 * device has no room to keep the current draft's changes.
 */
export function beginCharacter(device: Store): boolean {
  const desk = characterDesk(device);
  const draft = characterNow(device);
  return draft.story || isUnchanged(draft) || storedCharacter(device, draft) ? desk.open(null) : true;
}

/**
 * Older versions of the app could leave two different characters in the two records. This moves the one that the page
 * doesn't show to My Drafts. Returns false if the device has no room. Nothing may be written then, since that would
 * replace both.
 */
export function separateCharacters(device: Store, shown: Method): boolean {
  movePicture(device);
  const simple = readWithoutPicture(device, SIMPLE_KEY);
  const sheet = readWithoutPicture(device, SHEET_KEY);
  if (!simple.id || !sheet.id || simple.id === sheet.id) return true;
  const [kept, other] = shown === "simple" ? [simple, sheet] : [sheet, simple];
  return basicDesk(device).addDraft(other, "") && writeRecords(device, kept);
}

/** Keeps the full name equal to the name, unless the member has entered a different full name. */
function withFullName(character: Fields, before: unknown): Fields {
  const inFull = valueAt(character, FULL_NAME);
  const isSame = !inFull || inFull === before;
  return isRecord(character.fields) && isSame && (character.title || inFull)
    ? withChanges(character, new Map([[FULL_NAME, character.title]]))
    : character;
}

export const FULL_NAME = "fields.identity.full_name";

function writeRecords(device: Store, draft: Fields | null): boolean {
  if (!draft) return device.remove(SIMPLE_KEY) && device.remove(SHEET_KEY);
  if (!isRecord(draft.fields)) return device.remove(SHEET_KEY) && writeJson(device, SIMPLE_KEY, draft);
  return writeJson(device, SHEET_KEY, draft) && writeJson(device, SIMPLE_KEY, only([...SHARED, "mode"], draft));
}

/** Older versions of the app stored the picture in the draft. This moves it to its own key. */
function movePicture(device: Store): void {
  if (device.read(PICTURE_KEY) !== null) return;
  const portraits = [SHEET_KEY, SIMPLE_KEY].map((key) => textOf(readJson(device, key, recordOf).localPortrait));
  const portrait = portraits.find(Boolean);
  if (portrait) device.write(PICTURE_KEY, portrait);
}

function readWithoutPicture(device: Store, key: string): Fields {
  const { localPortrait: _, ...words } = readJson(device, key, recordOf);
  return words;
}

const isEmpty = ({ title, description, appearance_overview, fields }: Fields, picture: string): boolean =>
  !picture && ![title, description, appearance_overview, fields].some(isFilled);

/** Fields that the member hasn't written. */
const NOTES = [...SHARED.slice(3), "id", "mode", "payload", "story"];

const only = (names: readonly string[], fields: Fields): Fields =>
  Object.fromEntries(names.flatMap((name) => (fields[name] === undefined ? [] : [[name, fields[name]]])));

export const freshId = (): string =>
  `character-${Date.now().toString(36)}-${Math.random().toString(36).slice(2, 8).padEnd(6, "0")}`;
