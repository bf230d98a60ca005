import type { RpChatApp } from "../app/app-types";
import { catchUp } from "../app/changed-elsewhere";
import { listView } from "../app/kept-lists";
import type { Mount } from "../app/tool";
import {
  normalizeScene,
  type SceneEvent,
  type SceneHistoryEntry,
  type SceneThread,
} from "../features/scene-manager/records";
import { mountSceneManager, type SceneSaveRequest, sceneManagerModule } from "../features/scene-manager/scene-manager";
import { bibleRoute } from "../model/categories";
import type { RpData } from "../model/story-data";
import { changeStory, filledFromStory, typedWords } from "./host";
import {
  addSceneEvent,
  bookmarkScene,
  CURRENT_SCENE,
  correctScene,
  locationsIn,
  saveThread,
  sceneIn,
  sinceOpened,
} from "./scene-records";

const ROUTES = new Map([
  ["Cast & Characters", "cast"],
  ["Timeline & Events", "timeline"],
  ["World Bible", bibleRoute("current_state")],
]);

export const sceneManagerHost: Mount = (app, place) => {
  sceneManagerModule();
  const { model } = app;
  type Change = (data: RpData, request: SceneSaveRequest) => void;
  const saved = (kind: string, change: Change) => async (request: SceneSaveRequest) => {
    await catchUp(app);
    const { currentSceneId } = model.data;
    if (request.rpId !== model.activeId || request.sceneId !== (currentSceneId || CURRENT_SCENE)) {
      throw new Error("This correction belongs to another scene.");
    }
    const now = normalizeScene(shownIn(app));
    const revision = (model.data.sceneRevision ?? 0) + 1;
    const said = await changeStory(app, [kind, { sceneId: request.sceneId, revision }], (data) => {
      change(data, { ...request, ...sinceOpened(request, now) });
      data.sceneRevision = revision;
    });
    return { ...said, scene: shownIn(app) };
  };
  const module = mountSceneManager(place, {
    rpId: model.activeId,
    showShell: false,
    list: listView(app, "scenes"),
    scene: shownIn(app),
    locations: locationsIn(model.data),
    words: typedWords(app, "scenes"),
    onSaveManualPatch: saved("Scene correction", (data, request) => {
      const committed = model.rp.turns.filter(({ committedVariantId }) => committedVariantId !== null);
      correctScene(data, request, committed.length);
    }),
    onSaveEvent: saved("Scene event", (data, { event }) => addSceneEvent(data, event as SceneEvent, model.rp.id)),
    onSaveThread: saved("Scene thread", (data, { thread }) => saveThread(data, thread as SceneThread)),
    onSaveBookmark: saved("Scene bookmark", (data, { checkpoint }) =>
      bookmarkScene(data, checkpoint as SceneHistoryEntry, model.rp),
    ),
    onRequestAutofill: () => filledFromStory(app, "scene"),
    onNavigateSection: ({ section }) => app.navigate(ROUTES.get(section) ?? "group/story"),
  });
  return {
    update: () => module.setScene(shownIn(app), locationsIn(model.data)),
    destroy: module.destroy,
  };
};

const shownIn = ({ model }: RpChatApp) =>
  sceneIn(model.data, { rpId: model.activeId, isPresent: (character) => model.present(character) });
