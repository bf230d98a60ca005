import { type Fields, recordOf } from "../../kit/read";
import { changeJson, readJson, type Store, writeJson } from "../../kit/storage";

/**
 * The member's choices about look and comfort. They belong to the device: whoever uses it sees the same, and they stay
 * when the member signs out. Every key is optional; a value nobody knows counts as missing where it is used.
 */
export const PREFERENCES_KEY = "rerozora-app-preferences";

/** Everything that can be chosen. */
export type Preference =
  | "theme"
  | "accent"
  | "background"
  | "backgroundImage"
  | `${PictureArea}Image${"Mode" | "Data"}`
  | "compact"
  | "language"
  | "translationLanguage"
  | "autoTranslate"
  | "voicePlayback"
  | "popupChime"
  | "soundVolume"
  | "voiceVolume"
  | "voiceSpeed"
  | "reduceMotion"
  | "textSize"
  | "highContrast";

/** The places for a picture of the member's own. */
export const PICTURE_AREAS = ["background", "header", "bottom"] as const;
export type PictureArea = (typeof PICTURE_AREAS)[number];

export type PreferencesRecord = Partial<Record<Preference, unknown>>;

/** What the settings begin with, and write with the first change; the last seven have no control of their own. */
export const START: Readonly<Fields> = {
  popupChime: true,
  theme: "plum",
  accent: "plum",
  background: "default",
  backgroundImage: true,
  reduceMotion: false,
  compact: false,
  length: "balanced",
  tone: "natural",
  speed: "normal",
  timestamps: true,
  typing: true,
  actions: true,
  stream: true,
};

/** The stored record. A choice that the app no longer has leaves it for good. */
export function storedPreferences(store: Store): Fields {
  const record = readJson(store, PREFERENCES_KEY, recordOf);
  if (!("autoContinue" in record)) return record;
  const lasting = withoutRetired(record);
  writeJson(store, PREFERENCES_KEY, lasting);
  return lasting;
}

function withoutRetired({ autoContinue: _, ...lasting }: Fields): Fields {
  return lasting;
}

export interface OpenPreferences {
  /** Changed in place by the controls, then saved. */
  readonly record: Fields;
  /** Whether the device kept it. What it refused stays changed here and goes with the next save. */
  save(): boolean;
  /** Takes up what another tab has chosen since. */
  follow(): void;
}

/**
 * The record as one page works on it. A save lays only what was changed here over the record as it stands then, so two
 * tabs with settings don't undo each other's choices.
 */
export function openPreferences(store: Store): OpenPreferences {
  const complete = (value: unknown) => withoutRetired({ ...START, ...recordOf(value) });
  const record = readJson(store, PREFERENCES_KEY, complete);
  let known = { ...record };
  const withChanges = (stored: Fields) => {
    const changed = Object.keys({ ...known, ...record }).filter((key) => record[key] !== known[key]);
    return { ...stored, ...Object.fromEntries(changed.map((key) => [key, record[key]])) };
  };
  return {
    record,
    save() {
      const kept = changeJson(store, PREFERENCES_KEY, complete, withChanges);
      if (!kept) return false;
      become(record, kept);
      known = { ...record };
      return true;
    },
    follow() {
      const stored = readJson(store, PREFERENCES_KEY, complete);
      become(record, withChanges(stored));
      known = stored;
    },
  };
}

/** Makes a record hold exactly what the other one holds. */
export function become(record: Fields, other: Fields): void {
  for (const key of Object.keys(record)) delete record[key];
  for (const [key, value] of Object.entries(other)) if (value !== undefined) record[key] = value;
}
