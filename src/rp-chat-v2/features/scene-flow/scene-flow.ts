/*
 * Shows the Scene Flow preferences of one RP and saves each choice through the host. What is drawn
 * has layers: `saved` is the last settled state, `chosen` lies over it with the picks not yet
 * saved, and `held` is the pace during a drag. A choice goes into `chosen`, is drawn at once and
 * starts the save loop unless the frame is busy. The loop sends the merged preferences, takes over
 * the answer and repeats while newer picks remain.
 */
import { html } from "../../../kit/html";
import { sameJson } from "../../../kit/json";
import { publish } from "../../../kit/publish";
import { recordOf, textOf } from "../../../kit/read";
import { causeOf } from "../../../kit/reason";
import { moduleFrame } from "../frame/module-frame";
import { ALONE, PLACES, standingAlone } from "./alone";
import {
  buildFlowSaveRequest,
  type FlowCard,
  normalizeFlow,
  type SceneFlowPreferences,
  type SceneFlowSaveRequest,
  setFlowPreference,
} from "./preferences";
import { flowScreen } from "./screen";

export interface SceneFlowOptions {
  rpId?: string;
  settings?: unknown;
  /** Of the preferences: sent back with a change, so that the host can refuse one made over an older state. */
  revision?: unknown;
  /** Pictures in place of the icons, by card. */
  artwork?: Readonly<Record<string, string>>;
  showShell?: boolean;
  /**
   * The answer may carry settings, revision and message, and each may be missing: the settings
   * sent then count as saved. A throw or a rejection takes the choice back.
   */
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

declare global {
  interface Window {
    RerozoraSceneFlow?: { mountSceneFlow: typeof mountSceneFlow; normalizeFlow: typeof normalizeFlow };
  }
}

export function mountSceneFlow(root: HTMLElement, options: SceneFlowOptions = {}): SceneFlowHandle {
  if (!(root instanceof HTMLElement)) throw new Error("Provide an HTMLElement to mount Scene Flow.");
  const { rpId = "offline-demo", artwork = {}, showShell = true, onSavePreferences, ...callbacks } = options;
  let saved = normalizeFlow(options.settings);
  let revision: unknown = options.revision ?? null;
  /** What the member has chosen since. It shows at once, and goes with the next save. */
  let chosen: Partial<SceneFlowPreferences> = {};
  /** The pace under the thumb, while it is still held. */
  let held: number | null = null;
  // Unsaved picks win over saved values. The handle's getSettings is this same function, so the
  // host sees them too.
  const shown = () => normalizeFlow({ ...saved, ...chosen });

  const frame = moduleFrame(root, {
    prefix: "sf",
    wrapped: true,
    closesBeside: true,
    closing: "Close rules",
    screen() {
      const state = { flow: shown(), held, artwork, isBusy: frame.isBusy, saves: !!onSavePreferences };
      return showShell ? standingAlone(flowScreen({ ...state, places: PLACES })) : flowScreen(state);
    },
    pressed({ dataset: { act, name = "" } }) {
      if (act === "rules") openRules();
      else if (act === "app") leave("onNavigateApp", name, ALONE.app(name));
      else if (act === "section") leave("onNavigateSection", name, ALONE.section(name));
    },
    // While the pace is dragged, its value is only drawn; the final change goes through choose and
    // is saved. One drag thus makes one save and not one for each step.
    changed({ name, value }, isDone) {
      if (name === "pacing" && !isDone) {
        held = Number(value);
        frame.draw();
      } else choose(name, value);
    },
  });

  function leave(callback: "onNavigateSection" | "onNavigateApp", section: string, otherwise: string): void {
    const navigate = callbacks[callback];
    if (navigate) navigate({ rpId, section });
    else frame.tell(otherwise);
  }

  function choose(field: string, value: string): void {
    held = null;
    // Compared with what is shown, unsaved picks included, so choosing the same value again sends
    // nothing.
    const before = shown();
    try {
      const next = setFlowPreference(before, field, value);
      if (sameJson(next, before)) return;
      // Takes the value as setFlowPreference returned it, not the raw string of the input. A new
      // object is made, because the save loop still holds the old one.
      chosen = { ...chosen, [field]: next[field as FlowCard["field"]] };
    } catch (failure) {
      frame.tell(causeOf(failure, ""));
      return;
    }
    frame.draw();
    // A choice made while another is being saved goes right after it, over the revision that this one brings.
    if (!frame.isBusy) void save();
  }

  /** Returns the sentence to show. */
  async function store(settings: SceneFlowPreferences): Promise<string> {
    if (!onSavePreferences) {
      saved = settings;
      return ALONE.saved;
    }
    // The revision is read for each request: if 4 was sent and the answer brings 5, the next round
    // expects 5.
    const request = buildFlowSaveRequest({ rpId, expectedRevision: revision, settings });
    const answer = recordOf(await onSavePreferences(request));
    saved = normalizeFlow(answer.settings ?? settings);
    // An answer without a revision keeps the known one, while an explicit null is taken over.
    if (Object.hasOwn(answer, "revision")) revision = answer.revision;
    return textOf(answer.message) || "Scene Flow preferences saved.";
  }

  /** Until all that was chosen is saved, also where its member has gone on to another screen. */
  async function save(): Promise<void> {
    while (Object.keys(chosen).length > 0) {
      // Keeps the picks of this round for the comparison below. This works only because choose
      // replaces `chosen` and does not write into it.
      const sent = chosen;
      const said = await frame.ask(() =>
        store(shown()).catch(
          (failure: unknown) => `Save failed — change reverted: ${causeOf(failure, String(failure))}`,
        ),
      );
      // Picks that still have the sent value are dropped, after a failure as well, which brings
      // the saved value back. If pacing 40 was sent and 70 chosen meanwhile, 70 stays and goes out
      // in the next round.
      chosen = Object.fromEntries(
        Object.entries(chosen).filter(([field, value]) => sent[field as FlowCard["field"]] !== value),
      );
      frame.tell(said ?? "");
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
  return {
    getSettings: shown,
    // Collecting the rest tells a missing revision from one given as undefined: setSettings(next)
    // keeps the old one, setSettings(next, undefined) overwrites it. Picks not yet saved stay on
    // top of the new settings.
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

export const sceneFlowModule = (): void => void publish("RerozoraSceneFlow", { mountSceneFlow, normalizeFlow });
