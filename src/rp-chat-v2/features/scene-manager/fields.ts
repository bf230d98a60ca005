interface SceneFieldRow {
  label: string;
  /** Stands beside the label among the current scene's fields; what has none is corrected elsewhere. */
  drawing?: string;
  isLong?: true;
}

/**
 * What a scene says of itself. Each can be corrected, and locked against automatic changes. Where a story keeps them,
 * its host knows.
 */
export const SCENE_FIELDS = {
  title: { label: "Scene title", drawing: "scene" },
  /** Comes with the label, when an established location is chosen. */
  locationId: { label: "Established location" },
  locationLabel: { label: "Location", drawing: "globe" },
  /** Stands before the time, and is corrected with it. */
  storyDate: { label: "Date" },
  storyTime: { label: "Date & time", drawing: "clock" },
  environment: { label: "Environment", drawing: "moon" },
  description: { label: "Scene description", drawing: "book", isLong: true },
  notes: { label: "Scene notes", isLong: true },
} satisfies Record<string, SceneFieldRow>;

export type SceneField = keyof typeof SCENE_FIELDS;
export const FIELD_KEYS = Object.keys(SCENE_FIELDS) as SceneField[];
export const rowOf = (field: SceneField): SceneFieldRow => SCENE_FIELDS[field];
