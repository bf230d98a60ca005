interface SceneFieldRow {
  label: string;
  /** The icon beside the label. A field without one isn't listed with the current scene, and is corrected elsewhere. */
  drawing?: string;
  isLong?: true;
}

/**
 * The texts of a scene. Members can correct each of them, and lock it against automatic changes. The host knows where a
 * story stores them.
 */
export const SCENE_FIELDS = {
  title: { label: "Scene title", drawing: "scene" },
  /** Set together with the location's name when a known location is chosen. */
  locationId: { label: "Established location" },
  locationLabel: { label: "Location", drawing: "globe" },
  /** Shown before the time, and corrected together with it. */
  storyDate: { label: "Date" },
  storyTime: { label: "Date & time", drawing: "clock" },
  environment: { label: "Environment", drawing: "moon" },
  description: { label: "Scene description", drawing: "book", isLong: true },
  notes: { label: "Scene notes", isLong: true },
} satisfies Record<string, SceneFieldRow>;

export type SceneField = keyof typeof SCENE_FIELDS;
export const FIELD_KEYS = Object.keys(SCENE_FIELDS) as SceneField[];
export const rowOf = (field: SceneField): SceneFieldRow => SCENE_FIELDS[field];
