import { type Fields, listOf, recordOf, textOf, textsOf } from "../../kit/read";
import { DEFAULT_SCENE_FLOW } from "../features/scene-flow/preferences";
import { personaDetails } from "./persona";
import { identified } from "./rows";
import {
  alsoAt,
  at,
  each,
  ifFlag,
  ifNumber,
  ifText,
  record,
  type StoredField,
  shown,
  text,
  whole,
  word,
} from "./stored-field";
import type { PastScene, RpCheckpoint } from "./story-data";
import { threadLines, threadRecords } from "./threads";

/** Pictures are stored by their address; one chosen on the device has to be uploaded first. */
const uploaded = <Pictures extends string | Record<string, string>>(
  field: StoredField<Pictures>,
): StoredField<Pictures> => ({
  ...field,
  write(scene, change) {
    const addresses = typeof change.mine === "string" ? [change.mine] : Object.values<string>(change.mine);
    if (addresses.some((address) => address.startsWith("data:"))) {
      throw new Error("Upload the image before saving its story reference.");
    }
    return field.write?.(scene, change) ?? scene;
  },
});

/** What was once corrected together with the date stands behind it in one text. */
function timeIn(scene: Fields): string {
  const time = textOf(scene.story_time);
  const date = `${textOf(recordOf(scene.date).era)} · `;
  return time.startsWith(date) ? time.slice(date.length) : time;
}

const timeOfDay: StoredField<string> = { ...alsoAt("date.phase", text("story_time")), read: timeIn };

const era: StoredField<string | undefined> = {
  ...at("date.era", ifText),
  // Under another date, the one that stood before the time would be taken for a part of it.
  write(scene, { value }) {
    const phase = timeIn(scene);
    return { ...scene, story_time: phase, date: { ...recordOf(scene.date), phase, era: value } };
  },
};

/** What the scene document keeps. One more row is one more stored field. */
export const SCENE = {
  sceneTitle: text("title", "", "current_scene"),
  sceneNotes: text("notes"),
  sceneEnvironment: text("environment"),
  sceneLocks: each("locks", Boolean),
  sceneRevision: whole("revision"),
  currentSceneId: word("id", "current-scene"),
  locationId: word("location_id"),
  sceneStatus: text("status", "active"),
  sceneThreads: threadRecords,
  threads: threadLines,
  checkpoints: at("checkpoints", (stored): RpCheckpoint[] =>
    identified(stored, "checkpoint").map((row) => ({ ...row, title: textOf(row.title) })),
  ),
  scenario: text("description", "", "summary"),
  location: text("location"),
  art: uploaded(text("image_url")),
  backgroundArt: uploaded(text("background_image_url")),
  background: text("background_mode", "Full"),
  portraits: uploaded(each("portraits", (address) => textOf(address))),
  personaDetails,
  /** What each persona that was played here has been called in this story, the latest name last. */
  personaNames: each("persona_names", (names) => textsOf(names)),
  /** What those were called who have left the cast or are no longer played, by their ids. */
  removedNames: each("former_names", (name) => textOf(name)),
  date: {
    phase: timeOfDay,
    mode: at("date.mode", ifText),
    era,
    storyTime: at("date.storyTime", ifText),
    accuracy: at("date.accuracy", ifText),
    manualPhase: at("date.manualPhase", ifFlag),
    manualAfterTurns: at("date.manualAfterTurns", ifNumber),
  },
  settings: {
    pov: text("narration_preferences.pov", "My POV"),
    grammar: text("narration_preferences.grammar", "Third person"),
    creativity: text("generation_preferences.creativity", "Balanced"),
    variety: text("generation_preferences.variety", "Balanced"),
    temperature: word("generation_preferences.temperature"),
    topP: word("generation_preferences.topP"),
    /** The same record twice: as read, and as the Scene Flow screen replaces it. */
    flow: at("scene_flow", (stored): unknown => stored ?? {}),
    sceneFlow: record("scene_flow", { ...DEFAULT_SCENE_FLOW }),
    sceneFlowRevision: whole("scene_flow_revision"),
    /** Chosen for the account, and in stories without a service. */
    model: { read: (): string | undefined => undefined },
  },
  scenes: shown("history", (stored): PastScene[] =>
    listOf(stored)
      .map(recordOf)
      .map((row) => ({ ...row, name: textOf(row.title), summary: textOf(row.note) || textOf(row.description) })),
  ),
};
