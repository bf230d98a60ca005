import type { Tool, ToolHandlers } from "../app/tool";
import { COMPOSER_TOOLS } from "../composer-tools/all";
import { HOSTED } from "../hosts/all";
import { activeContext } from "./active-context";
import { archivedMemories } from "./archived-memories";
import { CONTINUITY_ACTIONS } from "./continuity";
import { controlCentre, toolGroup } from "./control-centre";
import { EXPLANATIONS } from "./explanations";
import { generation } from "./generation";
import { MANAGEMENT } from "./management";
import { models } from "./models";
import { NARRATION } from "./narration";
import { onScene } from "./on-scene";
import { personaEditor } from "./persona-editor";
import { persona } from "./persona-picker";
import { perspective } from "./perspective";
import { pictures } from "./pictures";
import { previewTools, references } from "./preview-tools";
import { sampling } from "./sampling";
import { scene } from "./scene";
import { start } from "./start";
import { storyTime } from "./story-time";
import { timeline } from "./timeline";
import { timelineEvent } from "./timeline-event";
import { activity, veskHub } from "./vesk-hub";
import { worldBible } from "./world-bible";

/** Every tool of the story. Which group of the Control Centre shows it is written in `GROUPS`. */
export const TOOLS: readonly (Tool | ToolHandlers)[] = [
  controlCentre,
  toolGroup,
  veskHub,
  scene,
  onScene,
  storyTime,
  timeline,
  timelineEvent,
  persona,
  personaEditor,
  pictures,
  worldBible,
  activity,
  archivedMemories,
  ...NARRATION,
  perspective,
  ...EXPLANATIONS,
  generation,
  sampling,
  activeContext,
  models,
  ...MANAGEMENT,
  start,
  previewTools,
  references,
  { actions: CONTINUITY_ACTIONS },
  ...HOSTED,
  ...COMPOSER_TOOLS,
];
