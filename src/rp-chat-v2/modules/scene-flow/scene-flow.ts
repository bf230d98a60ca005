/*
 * Mounts the Scene Flow screen in an element and saves the member's choices through the host. What
 * is shown is the saved preferences with the unsaved choices laid over them, so a choice appears
 * before the host has answered. A change runs from the frame to choose, then to save, which calls
 * store until no choice is left. The host's answer replaces the saved preferences and may bring a
 * new revision for the next request.
 */
import { html } from "../../../kit/html";
import { sameJson } from "../../../kit/json";
import { publish } from "../../../kit/publish";
import { recordOf, textOf } from "../../../kit/read";
import { causeOf } from "../../../kit/reason";
import { moduleFrame } from "../frame/module-frame";
import {
  buildFlowSaveRequest,
  type FlowCard,
  normalizeFlow,
  type SceneFlowPreferences,
  type SceneFlowSaveRequest,
  setFlowPreference,
} from "./preferences";
import { flowScreen } from "./screen";
import { NAVIGATION, STANDALONE_TEXTS, standalonePage } from "./standalone";

/**
 * All of these are optional. Without a function to save, choices are kept in memory only, and
 * without a navigation function a notice appears instead of another screen.
 */
export interface SceneFlowOptions {
  rpId?: string;
  settings?: unknown;
  /**
   * The host's revision of the preferences. It is sent back with a change, so that the host can refuse one that is
   * based on an older state.
   */
  revision?: unknown;
  /** Pictures in place of the icons, by card. */
  artwork?: Readonly<Record<string, string>>;
  showShell?: boolean;
  onSavePreferences?: (request: SceneFlowSaveRequest) => unknown;
  onNavigateSection?: (where: { rpId: string; section: string }) => unknown;
  onNavigateApp?: (where: { rpId: string; section: string }) => unknown;
}

export interface SceneFlowHandle {
  getSettings(): SceneFlowPreferences;
  setSettings(next: unknown, revision?: unknown): void;
  openRules(): void;
  destroy(): void;
}

/**
 * Tells the type checker about the property under which the module is published for scripts that
 * don't import it.
 */
declare global {
  interface Window {
    RerozoraSceneFlow?: { mountSceneFlow: typeof mountSceneFlow; normalizeFlow: typeof normalizeFlow };
  }
}

export function mountSceneFlow(root: HTMLElement, options: SceneFlowOptions = {}): SceneFlowHandle {
  // Types don't protect a caller that uses the published function from plain script, hence the
  // check at run time.
  if (!(root instanceof HTMLElement)) throw new Error("Provide an HTMLElement to mount Scene Flow.");
  // The remaining options stay together so that leave can pick a navigation function by its name.
  const { rpId = "offline-demo", artwork = {}, showShell = true, onSavePreferences, ...callbacks } = options;
  let saved = normalizeFlow(options.settings);
  let revision: unknown = options.revision ?? null;
  /** Choices of the member that aren't saved yet. They are shown at once. */
  let chosen: Partial<SceneFlowPreferences> = {};
  /** The position of the slider while the member is still moving it. */
  let sliderValue: number | null = null;
  // Computed on each call because both parts are replaced over time.
  const shown = () => normalizeFlow({ ...saved, ...chosen });

  // The screen function reads the frame itself, so it can only run once this constant is set. The
  // first drawing is therefore requested explicitly at the end.
  const frame = moduleFrame(root, {
    prefix: "sf",
    wrapped: true,
    closesOnOutsideClick: true,
    closeLabel: "Close rules",
    screen() {
      const state = { flow: shown(), sliderValue, artwork, isBusy: frame.isBusy, saves: !!onSavePreferences };
      return showShell ? standalonePage(flowScreen({ ...state, navigation: NAVIGATION })) : flowScreen(state);
    },
    pressed({ dataset: { act, name = "" } }) {
      if (act === "rules") openRules();
      else if (act === "app") leave("onNavigateApp", name, STANDALONE_TEXTS.app(name));
      else if (act === "section") leave("onNavigateSection", name, STANDALONE_TEXTS.section(name));
    },
    // While the slider moves, only its position is kept and redrawn, so the word beneath it
    // follows without a save for each step. The end of the movement, like any other field, makes a
    // real choice.
    changed({ name, value }, isDone) {
      if (name === "pacing" && !isDone) {
        sliderValue = Number(value);
        frame.draw();
      } else choose(name, value);
    },
  });

  function leave(callback: "onNavigateSection" | "onNavigateApp", section: string, otherwise: string): void {
    const navigate = callbacks[callback];
    if (navigate) navigate({ rpId, section });
    else frame.showNotice(otherwise);
  }

  // Picking the value that already applies ends here without a request. An invalid one leaves the
  // choices as they were and shows the reason.
  function choose(field: string, value: string): void {
    sliderValue = null;
    const before = shown();
    try {
      const next = setFlowPreference(before, field, value);
      if (sameJson(next, before)) return;
      // Takes the normalized value and not the raw text, since save later compares values
      // strictly. A new object is made each time because a running save still holds the previous
      // one.
      chosen = { ...chosen, [field]: next[field as FlowCard["field"]] };
    } catch (failure) {
      frame.showNotice(causeOf(failure, ""));
      return;
    }
    frame.draw();
    // A choice that is made during a save is saved right after it, with the revision that this save returns.
    if (!frame.isBusy) void save();
  }

  /** Stores the preferences, and returns the sentence to show. */
  async function store(settings: SceneFlowPreferences): Promise<string> {
    if (!onSavePreferences) {
      saved = settings;
      return STANDALONE_TEXTS.saved;
    }
    // The revision is read here, at the moment of sending, so a second save in a row uses the one
    // that the first has returned.
    const request = buildFlowSaveRequest({ rpId, expectedRevision: revision, settings });
    const answer = recordOf(await onSavePreferences(request));
    // The host has the last word: settings in its answer replace the ones sent, and without them
    // the sent ones count as saved.
    saved = normalizeFlow(answer.settings ?? settings);
    // A revision that is left out keeps the old one, while an explicit null is taken over.
    if (Object.hasOwn(answer, "revision")) revision = answer.revision;
    return textOf(answer.message) || "Scene Flow preferences saved.";
  }

  /** Saves until no choice is left, even if the member has gone to another screen in the meantime. */
  async function save(): Promise<void> {
    // The choices can change during the wait, so they are looked at again after every request.
    while (Object.keys(chosen).length > 0) {
      const sent = chosen;
      // A failure becomes a sentence here, so the code below still runs and drops the failed
      // choice, which brings back the saved value on the screen.
      const message = await frame.runRequest(() =>
        store(shown()).catch(
          (failure: unknown) => `Save failed — change reverted: ${causeOf(failure, String(failure))}`,
        ),
      );
      // Drops only what was sent and hasn't changed since. If pacing 30 was sent and the member
      // picked 60 meanwhile, 60 stays and the loop saves it next.
      chosen = Object.fromEntries(
        Object.entries(chosen).filter(([field, value]) => sent[field as FlowCard["field"]] !== value),
      );
      frame.showNotice(message ?? "");
    }
  }

  const openRules = () =>
    frame.open({
      key: "rules",
      eyebrow: "PERMANENT RP DIRECTOR RULE",
      title: "Your Persona, Your Control",
      body: () => html`${RULES.map((rule) => html`<p>${rule}</p>`)}`,
      cancel: "Understood",
    });

  frame.draw();
  // The settings handed out include choices that are still being saved.
  return {
    getSettings: shown,
    // The rest parameter tells an omitted revision, which keeps the current one, from one passed
    // as undefined. Unsaved choices stay on top of the new settings.
    setSettings(next, ...given) {
      saved = normalizeFlow(next);
      if (given.length > 0) [revision] = given;
      frame.draw();
    },
    openRules,
    destroy: frame.destroy,
  };
}

const RULES = [
  "Only the user controls their Persona. AI narration and NPCs must never write the Persona’s dialogue, decide their actions, movements, thoughts, emotions or choices, or claim the Persona knows information they have not learned.",
  "VESK may advance NPC dialogue, appropriate off-screen activity, environmental events and evidence-backed scene state. Speculation is not confirmed canon; continuing after a selected generation confirms only established narrative events.",
  "No scene setting overrides these boundaries, manual corrections, established knowledge restrictions, or accepted canon.",
];

/**
 * Importing the module publishes nothing; that happens when this is called.
 */
export const sceneFlowModule = (): void => void publish("RerozoraSceneFlow", { mountSceneFlow, normalizeFlow });
