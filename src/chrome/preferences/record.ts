import { type Fields, recordOf } from "../../kit/read";
import { changeJson, readJson, type Store, writeJson } from "../../kit/storage";

/**
 * The preferences for look and comfort. They belong to the device: everyone who uses it sees the same, and they stay
 * when the member signs out. Every key is optional, and an unknown value counts as a missing one.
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

/** The places in which members can show a picture of their own. */
export const PICTURE_AREAS = ["background", "header", "bottom"] as const;
export type PictureArea = (typeof PICTURE_AREAS)[number];

export type PreferencesRecord = Partial<Record<Preference, unknown>>;

/** The defaults, which are stored with the first change. The last seven have no control in the settings. */
export const DEFAULTS: Readonly<Fields> = {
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

/** The stored preferences. A setting that no longer exists is also removed from the storage. */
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
  /** Returns whether the device has stored the changes. If not, they stay in `record` until the next save. */
  save(): boolean;
  /** Takes over what another tab has changed since. */
  follow(): void;
}

/**
 * For a page that changes the preferences. It stores only its own changes, so that two tabs don't undo each other's.
 */
export function openPreferences(store: Store): OpenPreferences {
  const complete = (value: unknown) => withoutRetired({ ...DEFAULTS, ...recordOf(value) });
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
      replaceFields(record, kept);
      known = { ...record };
      return true;
    },
    follow() {
      const stored = readJson(store, PREFERENCES_KEY, complete);
      replaceFields(record, withChanges(stored));
      known = stored;
    },
  };
}

/** Gives a record exactly the fields of another one. */
export function replaceFields(record: Fields, other: Fields): void {
  for (const key of Object.keys(record)) delete record[key];
  for (const [key, value] of Object.entries(other)) if (value !== undefined) record[key] = value;
}
