/*
 * Builds the scene record to store from four inputs: the stored scene, the merged result, and the
 * member's base and own versions. Comparing base with own decides whether a table field is
 * written, while the value written comes from the result. Persona details and threads follow their
 * own rules after the table.
 */
import { sameJson } from "../../kit/json";
import { type Fields, recordOf } from "../../kit/read";
import { changedDetails } from "./persona-details";
import type { StoryState } from "./story-data";
import { threadsToStore } from "./threads";

type SceneField = readonly [stored: string, value: (story: StoryState) => unknown, within?: string];

/**
 * Order matters where two rows share a stored name: if both `flow` and `sceneFlow` changed, the
 * later row overwrites `scene_flow`.
 */
const SCENE_FIELDS: readonly SceneField[] = [
  ["title", (story) => story.sceneTitle],
  ["notes", (story) => story.sceneNotes],
  ["environment", (story) => story.sceneEnvironment],
  ["locks", (story) => story.sceneLocks],
  ["revision", (story) => story.sceneRevision],
  ["id", (story) => story.currentSceneId],
  ["location_id", (story) => story.locationId],
  ["status", (story) => story.sceneStatus],
  ["checkpoints", (story) => story.checkpoints],
  ["description", (story) => story.scenario],
  ["location", (story) => story.location],
  ["image_url", (story) => story.art],
  ["background_image_url", (story) => story.backgroundArt],
  ["background_mode", (story) => story.background],
  ["date", (story) => story.date],
  ["story_time", (story) => story.date.phase],
  ["portraits", (story) => story.portraits],
  ["pov", (story) => story.settings.pov, "narration_preferences"],
  ["grammar", (story) => story.settings.grammar, "narration_preferences"],
  ["creativity", (story) => story.settings.creativity, "generation_preferences"],
  ["variety", (story) => story.settings.variety, "generation_preferences"],
  ["temperature", (story) => story.settings.temperature, "generation_preferences"],
  ["topP", (story) => story.settings.topP, "generation_preferences"],
  ["scene_flow", (story) => story.settings.flow],
  ["scene_flow", (story) => story.settings.sceneFlow],
  ["scene_flow_revision", (story) => story.settings.sceneFlowRevision],
];

/** The stored scene with every field that the member changed; all others stay the story's. */
export function sceneToSave(stored: Fields, result: StoryState, base: StoryState, mine: StoryState): Fields {
  // A shallow copy, so that the assignments below leave `stored` as it was.
  const scene = { ...stored };
  for (const [name, value, within] of SCENE_FIELDS) {
    if (sameJson(value(base), value(mine))) continue;
    // Spreads the group from `scene`, not `stored`, so a second change in the same group keeps the
    // first: with `pov` and `grammar` both changed, `narration_preferences` ends up with both new
    // values.
    if (within) scene[within] = { ...recordOf(scene[within]), [name]: value(result) };
    else scene[name] = value(result);
  }
  const details = changedDetails(base.persona, mine.persona);
  if (details) scene.persona_details = details;
  // Only a falsy answer leaves the stored threads alone. An empty array would be written.
  const threads = threadsToStore(base, mine, result.threads, stored);
  if (threads) scene.threads = threads;
  return scene;
}
