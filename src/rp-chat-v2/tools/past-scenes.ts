/*
 * Lists earlier scenes and lets the member make one of them the current location. The screen puts
 * each scene's id into its button, and setScene works out the ids anew to find the scene again.
 * Both go through pastSceneId, so they agree as long as the list keeps its order.
 */
import { btn, link, note } from "../../conversation/ui-components";
import { html, type Markup } from "../../kit/html";
import { wordOf } from "../../kit/read";
import type { RpChatApp } from "../app/app-types";
import { changeAndSave } from "../app/change-and-save";
import type { Action, Tool } from "../app/tool";
import { wholeId } from "../app/whole-id";
import type { PastScene } from "../model/story-data";

/** Earlier scenes are kept in their order, not always with an id. */
const pastSceneId = ({ id }: PastScene, place: number): string => wordOf(id) || String(place);

function pastScenesScreen({ model }: RpChatApp): Markup {
  const { scenes } = model.data;
  return html`${scenes.map(
    (scene, place) =>
      html`<article class="tile record-card"><span class="eyebrow">ESTABLISHED LOCATION</span><h3>${scene.name}</h3><p>${scene.summary}</p>${btn(`set-scene:${pastSceneId(scene, place)}`, "Set current scene")}</article>`,
  )}${note("Changing location here is an explicit manual correction, not a generated story event.")}${link("scene", "Edit current scene details", "scene")}`;
}

const setScene: Action = (app, args) => {
  const { model } = app;
  // A scene without an id at index 2 has the button "set-scene:2", and the same index finds it
  // here.
  const scene = model.data.scenes.find((each, place) => pastSceneId(each, place) === wholeId(args));
  // Nothing is saved when the scene has gone from the list.
  if (!scene) return;
  return changeAndSave(app, () => model.set("location", scene.name), "Current location corrected manually");
};

export const pastScenes: Tool = {
  route: "scenes",
  title: "Scene Manager",
  parent: "group/story",
  icon: "story_scene",
  screen: pastScenesScreen,
  actions: { "set-scene": setScene },
};
