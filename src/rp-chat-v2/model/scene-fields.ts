import { type Fields, listOf, recordOf, textOf, textsOf } from "../../kit/read";
import { DEFAULT_SCENE_FLOW } from "../modules/scene-flow/preferences";
import { personaDetails } from "./persona";
import { withIds } from "./rows";
import {
  alsoAt,
  at,
  each,
  ifFlag,
  ifNumber,
  ifText,
  looseText,
  number,
  readOnly,
  record,
  type StoredField,
  text,
} from "./stored-field";
import type { PastScene, RpCheckpoint } from "./story-data";
import { threadLines, threadRecords } from "./threads";

/** Only the addresses of pictures are stored. A picture from the device has to be uploaded first. */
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

/** The time of day. Some stories have it behind the date, in one text: "Spring 1023 · Dusk". */
function timeIn(scene: Fields): string {
  const time = textOf(scene.story_time);
  const date = `${textOf(recordOf(scene.date).era)} · `;
  return time.startsWith(date) ? time.slice(date.length) : time;
}

const timeOfDay: StoredField<string> = { ...alsoAt("date.phase", text("story_time")), read: timeIn };

const era: StoredField<string | undefined> = {
  ...at("date.era", ifText),
  // Stores the time without the old date. `timeIn` only removes the present one, and would show the old one as well.
  write(scene, { value }) {
    const phase = timeIn(scene);
    return { ...scene, story_time: phase, date: { ...recordOf(scene.date), phase, era: value } };
  },
};

/** The fields of the scene document. To store another one, add a row. */
export const SCENE = {
  sceneTitle: text("title", "", "current_scene"),
  sceneNotes: text("notes"),
  sceneEnvironment: text("environment"),
  sceneLocks: each("locks", Boolean),
  sceneRevision: number("revision"),
  currentSceneId: looseText("id", "current-scene"),
  locationId: looseText("location_id"),
  sceneStatus: text("status", "active"),
  sceneThreads: threadRecords,
  threads: threadLines,
  checkpoints: at("checkpoints", (stored): RpCheckpoint[] =>
    withIds(stored, "checkpoint").map((row) => ({ ...row, title: textOf(row.title) })),
  ),
  scenario: text("description", "", "summary"),
  location: text("location"),
  art: uploaded(text("image_url")),
  backgroundArt: uploaded(text("background_image_url")),
  background: text("background_mode", "Full"),
  portraits: uploaded(each("portraits", (address) => textOf(address))),
  personaDetails,
  /** All names that each persona has had in this story, the latest one last. */
  personaNames: each("persona_names", (names) => textsOf(names)),
  /** The names of people who have left the cast or are no longer played, by their ids. */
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
    temperature: looseText("generation_preferences.temperature"),
    topP: looseText("generation_preferences.topP"),
    /** `flow` and `sceneFlow` are the same record: as it is stored, and as the Scene Flow screen replaces it. */
    flow: at("scene_flow", (stored): unknown => stored ?? {}),
    sceneFlow: record("scene_flow", { ...DEFAULT_SCENE_FLOW }),
    sceneFlowRevision: number("scene_flow_revision"),
    /** Not stored: it is chosen for the whole account. Only stories in the browser have one of their own. */
    model: { read: (): string | undefined => undefined },
  },
  scenes: readOnly("history", (stored): PastScene[] =>
    listOf(stored)
      .map(recordOf)
      .map((row) => ({ ...row, name: textOf(row.title), summary: textOf(row.note) || textOf(row.description) })),
  ),
};
