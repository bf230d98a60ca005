/*
 * Maps each tool route to the function that draws it. The screen function takes this table as its
 * default, looks up the current route and calls the entry with the app and whatever followed the
 * slash. An entry may ignore either argument, as flowScreen does. A route without an entry ends in
 * the "no such tool" screen.
 */
import type { Screens } from "../app/app-types";
import { castScreen } from "../editors/cast";
import { categoryScreen, knowledgeScreen, memoriesScreen } from "../editors/entries";
import { relationshipsScreen } from "../editors/relationships";
import { activityScreen } from "./activity";
import { controlScreen, groupScreen } from "./control-centre";
import { importsScreen } from "./imports";
import { managementScreen } from "./management";
import { personaScreen } from "./persona";
import { picturesScreen } from "./pictures";
import { previewToolsScreen, referencesScreen } from "./preview-tools";
import {
  contextScreen,
  flowScreen,
  generationScreen,
  modelsScreen,
  perspectiveScreen,
  samplingScreen,
} from "./replies";
import { onSceneScreen, pastScenesScreen, sceneScreen } from "./scene";
import { startScreen } from "./start";
import { storyTimeScreen, transitionsScreen } from "./story-time";
import { worldBibleScreen } from "./world-bible";

/**
 * A key ending in a slash serves a family of routes: "bible/3" is cut after its first slash, so
 * "bible/" is looked up and "3" handed over. "bible" without a slash is a separate entry, and
 * "group" alone has none.
 */
export const SCREENS: Screens = {
  control: controlScreen,
  "group/": groupScreen,
  scene: sceneScreen,
  "on-scene": onSceneScreen,
  scenes: pastScenesScreen,
  date: storyTimeScreen,
  timeline: transitionsScreen,
  flow: flowScreen,
  persona: personaScreen,
  cast: castScreen,
  relationships: relationshipsScreen,
  pictures: picturesScreen,
  bible: worldBibleScreen,
  "bible/": categoryScreen,
  memories: memoriesScreen,
  knowledge: knowledgeScreen,
  activity: activityScreen,
  imports: importsScreen,
  pov: perspectiveScreen,
  ai: generationScreen,
  advanced: samplingScreen,
  context: contextScreen,
  models: modelsScreen,
  management: managementScreen,
  start: startScreen,
  lab: previewToolsScreen,
  references: referencesScreen,
};
