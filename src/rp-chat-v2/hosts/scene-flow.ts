/*
 * Shows the story's Scene Flow preferences and stores the member's changes to them. A save is
 * accepted only for the active story and the revision that the screen started from. It then goes
 * through `changeStory`, and the module gets the stored settings and revision back.
 */
import { assetAddress } from "../../kit/address";
import type { RpChatApp } from "../app/app-types";
import type { Mount } from "../app/tool";
import { changedPreferences, SCENE_FLOW_CATEGORY } from "../modules/scene-flow/preferences";
import { mountSceneFlow, sceneFlowModule } from "../modules/scene-flow/scene-flow";
import { changeStory } from "./story-connection";

export const sceneFlowHost: Mount = (app, place) => {
  sceneFlowModule();
  const { model } = app;
  const rpId = model.activeId;
  const module = mountSceneFlow(place, {
    ...storedIn(app),
    rpId,
    showShell: false,
    artwork: {
      initiative: assetAddress("character-initiative-cutout.png"),
      environment: assetAddress("environment-activity-cutout.png"),
    },
    async onSavePreferences({ rpId: requestedRp, category, scope, expectedRevision, preferences }) {
      if (requestedRp !== model.activeId || category !== SCENE_FLOW_CATEGORY || scope !== "current_rp") {
        throw new Error("Scene Flow can only update this RP’s preferences.");
      }
      // A missing revision counts as 0 on both sides, and comparing as text makes 3 equal to "3".
      // The first save stores revision 1, so a screen that still expects 0 is refused instead of
      // overwriting it.
      if (String(expectedRevision ?? 0) !== String(storedIn(app).revision)) {
        throw new Error("These preferences changed. Reopen Scene Flow before saving.");
      }
      const result = await changeStory(
        app,
        ["Scene Flow preferences", storedIn(app).settings, preferences],
        ({ settings }) => {
          // Only the changed preferences are laid over the stored ones, so the others keep their
          // values.
          settings.sceneFlow = { ...settings.sceneFlow, ...changedPreferences(settings.sceneFlow, preferences) };
          settings.sceneFlowRevision = storedIn(app).revision + 1;
        },
      );
      return { ...result, ...storedIn(app) };
    },
  });
  return {
    update() {
      const { settings, revision } = storedIn(app);
      module.setSettings(settings, revision);
    },
    destroy: module.destroy,
  };
};

const storedIn = ({ model }: RpChatApp) => {
  const { sceneFlow, sceneFlowRevision } = model.data.settings;
  return { settings: sceneFlow ?? {}, revision: sceneFlowRevision ?? 0 };
};
