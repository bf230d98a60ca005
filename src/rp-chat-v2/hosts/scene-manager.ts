/*
 * Shows the current scene and stores what the member corrects or adds to it. Corrections, events,
 * threads and bookmarks share the steps in `saveHandler` and differ only in the function that
 * writes them. Each save returns the scene as it is afterwards, and updates pass the module a
 * fresh scene and its locations.
 */
import type { RpChatApp } from "../app/app-types";
import { refreshBeforeSave } from "../app/form-conflicts";
import { listView } from "../app/list-views";
import type { Mount } from "../app/tool";
import { bibleRoute } from "../model/categories";
import type { RpData } from "../model/story-data";
import {
  normalizeScene,
  type SceneEvent,
  type SceneHistoryEntry,
  type SceneThread,
} from "../modules/scene-manager/records";
import { mountSceneManager, type SceneSaveRequest, sceneManagerModule } from "../modules/scene-manager/scene-manager";
import {
  addSceneEvent,
  bookmarkScene,
  CURRENT_SCENE,
  correctScene,
  locationsIn,
  mergeSceneEdit,
  saveThread,
  sceneIn,
} from "./scene-records";
import { autofill, changeStory, editorDrafts } from "./story-connection";

const ROUTES = new Map([
  ["Cast & Characters", "cast"],
  ["Timeline & Events", "timeline"],
  ["World Bible", bibleRoute("current_state")],
]);

export const sceneManagerHost: Mount = (app, place) => {
  sceneManagerModule();
  const { model } = app;
  type Change = (data: RpData, request: SceneSaveRequest) => void;
  // Wraps a change in the common steps: refresh, check the scene, merge with the present one,
  // write, and raise the revision. The check follows the refresh so that a scene which ended on
  // another device is noticed. A story without a scene id uses `CURRENT_SCENE` in its place.
  const saveHandler = (kind: string, change: Change) => async (request: SceneSaveRequest) => {
    await refreshBeforeSave(app);
    const { currentSceneId } = model.data;
    if (request.rpId !== model.activeId || request.sceneId !== (currentSceneId || CURRENT_SCENE)) {
      throw new Error("This correction belongs to another scene.");
    }
    const now = normalizeScene(shownIn(app));
    // Worked out before the change is made, so applying the change again would set the same number
    // and not count twice. Without a stored revision, the first is 1.
    const revision = (model.data.sceneRevision ?? 0) + 1;
    const result = await changeStory(app, [kind, { sceneId: request.sceneId, revision }], (data) => {
      // The merged fields come last, so they win over those in the request.
      change(data, { ...request, ...mergeSceneEdit(request, now) });
      data.sceneRevision = revision;
    });
    return { ...result, scene: shownIn(app) };
  };
  const module = mountSceneManager(place, {
    rpId: model.activeId,
    showShell: false,
    list: listView(app, "scenes"),
    scene: shownIn(app),
    locations: locationsIn(model.data),
    drafts: editorDrafts(app, "scenes"),
    onSaveManualPatch: saveHandler("Scene correction", (data, request) => {
      // Only turns with a committed variant count, so one that still lacks it doesn't raise the
      // number that is kept with a corrected time.
      const committed = model.rp.turns.filter(({ committedVariantId }) => committedVariantId !== null);
      correctScene(data, request, committed.length);
    }),
    onSaveEvent: saveHandler("Scene event", (data, { event }) => addSceneEvent(data, event as SceneEvent, model.rp.id)),
    onSaveThread: saveHandler("Scene thread", (data, { thread }) => saveThread(data, thread as SceneThread)),
    onSaveBookmark: saveHandler("Scene bookmark", (data, { checkpoint }) =>
      bookmarkScene(data, checkpoint as SceneHistoryEntry, model.rp),
    ),
    onRequestAutofill: () => autofill(app, "scene"),
    onNavigateSection: ({ section }) => app.navigate(ROUTES.get(section) ?? "group/story"),
  });
  return {
    update: () => module.setScene(shownIn(app), locationsIn(model.data)),
    destroy: module.destroy,
  };
};

const shownIn = ({ model }: RpChatApp) =>
  sceneIn(model.data, { rpId: model.activeId, isPresent: (character) => model.present(character) });
