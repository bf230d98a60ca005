import type { Doings, Tool } from "../app/tool";
import { activeContext } from "./active-context";
import { cast } from "./cast";
import { CONTINUITY_ACTIONS } from "./continuity";
import { controlCentre, toolGroup } from "./control-centre";
import { ENTRY_ACTIONS } from "./entry-actions";
import { generation } from "./generation";
import { imports } from "./imports";
import { knowledge } from "./knowledge";
import { MANAGEMENT } from "./management";
import { memories } from "./memories";
import { models } from "./models";
import { NARRATION } from "./narration";
import { onScene } from "./on-scene";
import { pastScenes } from "./past-scenes";
import { persona } from "./persona";
import { playedPersona } from "./persona-editor";
import { perspective } from "./perspective";
import { pictures } from "./pictures";
import { previewTools, references } from "./preview-tools";
import { QUICK_COMMANDS } from "./quick-commands";
import { REFERENCE_NOTES } from "./reference-notes";
import { relationships } from "./relationships";
import { sampling } from "./sampling";
import { scene } from "./scene";
import { sceneFlow } from "./scene-flow";
import { start } from "./start";
import { storyTime } from "./story-time";
import { timeline } from "./timeline";
import { timelineEvent } from "./timeline-event";
import { activity, veskHub } from "./vesk-hub";
import { bibleCategory, worldBible } from "./world-bible";

/** Every tool of the story. Which group of the Control Centre shows it is written in `GROUPS`. */
export const TOOLS: readonly (Tool | Doings)[] = [
  controlCentre,
  toolGroup,
  veskHub,
  scene,
  onScene,
  pastScenes,
  storyTime,
  timeline,
  timelineEvent,
  sceneFlow,
  persona,
  playedPersona,
  cast,
  relationships,
  pictures,
  worldBible,
  bibleCategory,
  memories,
  knowledge,
  activity,
  imports,
  ...NARRATION,
  perspective,
  ...REFERENCE_NOTES,
  generation,
  sampling,
  activeContext,
  models,
  ...MANAGEMENT,
  start,
  previewTools,
  references,
  { actions: CONTINUITY_ACTIONS },
  { actions: ENTRY_ACTIONS },
  { actions: QUICK_COMMANDS },
];
