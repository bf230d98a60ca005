/*
 * Mounts the scene module in an element of the host and connects its screen, its dialogs and the
 * host's callbacks. One `state` object holds the scene and the view; presses go through `ACTIONS`,
 * and changes go through `setState`, which redraws. A dialog's answers pass through `save`, which
 * asks the host first and replaces the scene only after an accepted answer. Update requests run
 * beside this, and their result isn't put into the scene here: a host delivers a new scene with
 * `setScene`.
 */
import { html } from "../../../kit/html";
import { publish } from "../../../kit/publish";
import { type Fields, recordOf, textOf } from "../../../kit/read";
import { causeOf } from "../../../kit/reason";
import type { EditorDrafts } from "../frame/field-values";
import { requireAccepted } from "../frame/host-answer";
import { type ListView, restoreListView } from "../frame/list-view";
import type { ModuleDialog } from "../frame/module-dialog";
import { moduleFrame } from "../frame/module-frame";
import { storyOrStandalone } from "../frame/story-or-standalone";
import {
  bookmarkDialog,
  type Correction,
  endDialog,
  eventDialog,
  fieldDialog,
  locationDialog,
  type SceneDialog,
  type SceneLocation,
  threadDialog,
  timeDialog,
} from "./dialogs";
import type { SceneField } from "./fields";
import { normalizeScene, type RebuildMode, type SceneRecord, sceneRequest } from "./records";
import { type SceneState, sceneScreen, TABS } from "./screen";
import { SAMPLE_SCENE, STANDALONE_TEXTS, standalonePage } from "./standalone";

/** What every save tells the host, which can refuse it by answering `false`. */
export interface SceneSaveRequest extends Fields {
  rpId: string;
  sceneId: string;
  /**
   * The revision that the scene had at the time of saving, or null if the host gave none.
   */
  expectedRevision: unknown;
  /** The scene as the member has seen it. */
  opened: SceneRecord;
}

/**
 * Each callback is optional, and so is the scene: without one, a sample is shown.
 */
export interface SceneManagerOptions
  extends Partial<Record<Correction["callback"], (request: SceneSaveRequest) => unknown>> {
  rpId?: string;
  showShell?: boolean;
  scene?: unknown;
  locations?: readonly SceneLocation[];
  /** Keeps the text of dialogs that were closed without saving. */
  drafts?: EditorDrafts;
  /** Keeps the search and the filters of the list. */
  list?: ListView;
  onRequestAutofill?: (request: ReturnType<typeof sceneRequest>) => unknown;
  onNavigateSection?: (where: { section: string; rpId: string }) => unknown;
  onNavigateApp?: (where: { section: string; rpId: string }) => unknown;
}

export interface SceneManagerHandle {
  /**
   * Returns a copy, so changing it has no effect on the module.
   */
  getState(): SceneRecord;
  /**
   * Without `locations`, the earlier ones stay in use; an empty list replaces them.
   */
  setScene(next: unknown, locations?: readonly SceneLocation[]): void;
  switchTab(tab: string): void;
  destroy(): void;
}

declare global {
  interface Window {
    RerozoraSceneManager?: { mountSceneManager: typeof mountSceneManager; normalizeScene: typeof normalizeScene };
  }
}

export function mountSceneManager(root: HTMLElement, given: SceneManagerOptions = {}): SceneManagerHandle {
  if (!(root instanceof HTMLElement)) throw new Error("Provide a host HTMLElement");
  // A shallow copy, so callbacks that the caller swaps in its own object later aren't picked up.
  const options = { ...given };
  const { rpId = "offline-demo", showShell = true } = options;
  let locations = options.locations ?? [];
  let isUpdating = false;
  // The sample is cloned because `save` writes a revision into the scene, which would otherwise
  // change the constant for each later mount.
  const scene = options.scene ? normalizeScene(options.scene) : structuredClone(SAMPLE_SCENE);
  const state: SceneState = { scene, tab: "current", search: "", kind: "all", branch: scene.branchId };

  // The branch isn't among the stored keys: it starts with the branch of the scene.
  const storeListView = restoreListView(state, ["tab", "search", "kind"], options.list);
  const frame = moduleFrame(root, {
    prefix: "sn",
    drawn: storeListView,
    wrapped: true,
    closesOnOutsideClick: true,
    closeLabel: "Close dialog",
    drafts: options.drafts,
    screen() {
      const screen = sceneScreen(state, isUpdating);
      return showShell ? standalonePage(screen) : screen;
    },
    // `ACTIONS` is defined further down, which works because nothing can be pressed before the
    // first draw at the end. An element whose action has no entry does nothing.
    pressed: ({ dataset: { act = "", name = "", id = "" } }) => ACTIONS[act]?.(name, id),
    changed({ dataset, value }) {
      // Only these three inputs may write to the state; changes of other inputs are ignored.
      const field = (["search", "kind", "branch"] as const).find((each) => each === dataset.field);
      if (field) setState({ [field]: value });
    },
  });

  function setState(change: Partial<SceneState>): void {
    Object.assign(state, change);
    frame.draw();
  }

  function open(sceneDialog: SceneDialog): void {
    const dialog: ModuleDialog = {
      ...sceneDialog,
      // The same for every scene, so that unsaved text isn't lost when the next one begins.
      key: `current-scene:${sceneDialog.key}`,
      // Reads `state.scene` at each call, so the form follows a scene that was replaced while the
      // dialog was open.
      body: () => sceneDialog.body(state.scene),
      actions: () => html`<button type="submit" class="btn primary sn-primary">${sceneDialog.button}</button>`,
      // If there are values that the member saw first, `opened` is the current scene with them
      // applied through the same `correct`. Comparing it with the request then shows the host what
      // the member really changed.
      submit: (_typed, values, seen) =>
        save(dialog, sceneDialog, values, seen ? sceneDialog.correct(state.scene, seen.values).scene : state.scene),
    };
    frame.open(dialog);
  }

  async function save(
    dialog: ModuleDialog,
    sceneDialog: SceneDialog,
    values: Parameters<SceneDialog["correct"]>[1],
    opened: SceneRecord,
  ): Promise<void> {
    // Read before the host is asked, since `setScene` can replace the scene during the wait.
    const { id: sceneId, revision: expectedRevision } = state.scene;
    const failed = sceneDialog === endDialog ? "Could not end scene" : "Could not save";
    const correct = async () => {
      // Comes before the host's callback, so answers that `correct` refuses are never sent.
      const { callback, scene: corrected, request, notice: saved } = sceneDialog.correct(state.scene, values);
      // The request is spread last, so its own keys are added to the common ones. Without a
      // callback the answer is undefined, and the correction stays within this module.
      const answer = await options[callback]?.({ rpId, sceneId, expectedRevision, opened, ...request });
      const { scene: stored, revision, message } = requireAccepted(answer, "Save rejected.");
      // If the host returns a scene, that one is shown, since it may be newer than the corrected one.
      state.scene = stored ? normalizeScene(stored) : corrected;
      // The revision of a returned scene comes first, then the one beside it in the answer, then
      // the present one. If the answer is only a revision of 8, the corrected scene gets 8, which
      // the next save sends as `expectedRevision`.
      state.scene.revision = recordOf(stored).revision ?? revision ?? state.scene.revision;
      return textOf(message) || saved;
    };
    // `correct` is handed over uncalled, so its errors get the prefix too, as in "Could not save:
    // Please enter the event."
    await frame.runFromDialog(dialog, correct, (failure) => `${failed}: ${causeOf(failure, String(failure))}`);
  }

  function confirmUpdate(mode: RebuildMode): void {
    // Built before the dialog opens, as its text shows the category and submitting sends this same
    // object.
    const request = sceneRequest(rpId, mode);
    frame.open({
      key: mode,
      title: mode === "update_missing" ? "Autofill current scene" : "Update from latest messages",
      text: storyOrStandalone(
        "VESK reads the latest messages and brings the current scene up to date. Only this scene category is processed.",
        "Only this scene category is processed. No all-category or global RP rebuild.",
      ),
      body: () => html`
        <p>
          ${storyOrStandalone(
            "Anything you corrected or protected stays unchanged.",
            `Category: ${request.category}. Source: accepted canonical history only.`,
          )}
        </p>
        ${!options.onRequestAutofill && html`<p class="muted">${STANDALONE_TEXTS.notConnected}</p>`}
      `,
      actions: () => html`<button type="submit" class="btn primary sn-primary">Request update</button>`,
      submit() {
        // Closed first, and the update isn't awaited, so the dialog doesn't stay open while the
        // host works.
        frame.close();
        void update(request);
      },
    });
  }

  /** An update takes minutes, so the module stays usable during that time. */
  async function update(request: ReturnType<typeof sceneRequest>): Promise<void> {
    // Drawn at once, so the screen can show the running update before the host answers.
    isUpdating = true;
    frame.draw();
    let notice = STANDALONE_TEXTS.sent;
    try {
      // Only the message of the answer is used. Without a callback or a message, the standard
      // notice stays.
      notice = textOf(recordOf(await options.onRequestAutofill?.(request)).message) || notice;
    } catch (failure) {
      notice = `Scene update request failed: ${causeOf(failure, String(failure))}`;
    }
    // Reached after a failure as well, because the error was turned into a notice above. Otherwise
    // the screen would show an update that never ends.
    isUpdating = false;
    frame.showNotice(notice);
  }

  function leave(callback: "onNavigateSection" | "onNavigateApp", section: string, otherwise: string): void {
    // Without a callback for leaving, the member gets a notice instead of a press without effect.
    const navigate = options[callback];
    if (navigate) navigate({ section, rpId });
    else frame.showNotice(otherwise);
  }

  const select = (name: string, change: Partial<SceneState> = {}) => {
    // An unknown name finds no tab and changes nothing, which also covers names that a host passes
    // to `switchTab`.
    const tab = TABS.find(([key]) => key === name)?.[0];
    if (tab) setState({ tab, ...change });
  };

  // The keys are the `data-act` values of the screen, and the arguments come from `data-name` and
  // `data-id`, each empty if not set.
  const ACTIONS: Readonly<Record<string, (name: string, id: string) => void>> = {
    // Pressing a tab clears the search, whereas `switchTab` keeps it.
    tab: (name) => select(name, { search: "" }),
    field: (name) => open(fieldDialog(name as SceneField)),
    location: () => open(locationDialog(locations)),
    time: () => open(timeDialog),
    event: () => open(eventDialog),
    // A button without an id opens the dialog for a new thread.
    thread: (_name, id) => open(threadDialog(id)),
    bookmark: () => open(bookmarkDialog),
    end: () => open(endDialog),
    // Any name but "update_latest" asks for "update_missing", so "rebuild_category" can't be
    // started from the screen.
    update: (name) => confirmUpdate(name === "update_latest" ? name : "update_missing"),
    section: (name) => leave("onNavigateSection", name, STANDALONE_TEXTS.section),
    app: (name) => leave("onNavigateApp", name, STANDALONE_TEXTS.app),
  };

  // Must come after `ACTIONS` and the functions it uses are defined, since the screen can be
  // pressed from here on.
  frame.draw();
  return {
    getState: () => structuredClone(state.scene),
    setScene(next, established) {
      if (established) locations = established;
      // Replaces the scene but keeps tab, search and filters, so the member's view isn't reset
      // when the story moves on.
      setState({ scene: normalizeScene(next) });
    },
    switchTab: (tab) => select(tab),
    destroy: frame.destroy,
  };
}

/**
 * Publishes under the name that is declared on `Window` above, so a host can mount the module
 * without importing it.
 */
export const sceneManagerModule = (): void =>
  void publish("RerozoraSceneManager", { mountSceneManager, normalizeScene });
