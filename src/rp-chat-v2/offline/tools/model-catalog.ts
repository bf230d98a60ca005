/*
 * Reads the list of models from the host's service and lets the member choose one for the open
 * story. Each load asks the transport, passes the answer through combine, and then draws the list
 * or a message that access is unavailable. The list and its state live in the closure of the
 * mounted module, and whatever changes them calls draw afterwards. A choice is saved in the
 * story's settings, and only after a fresh load has confirmed it.
 */
import { installation } from "../../../backend/frontend-config";
import { html, type Markup } from "../../../kit/html";
import { latest } from "../../../kit/latest";
import { findPublished, publish } from "../../../kit/publish";
import { type Fields, looseTextOf, numberOf, recordOf, recordsOf, textOf } from "../../../kit/read";
import { redraw } from "../../../kit/redraw";
import type { Mount } from "../../app/tool";

/** The models that the service offers to this account. Only a host with a connection to the service can show them. */
export interface ModelCatalog {
  combine(catalog: unknown): CatalogModel[];
}

interface CatalogModel extends Fields {
  key: string;
}

declare global {
  interface Window {
    RerozoraModelCatalog?: ModelCatalog;
    /** A host can publish these two instead of a `modelTransport` in its configuration. */
    edge?: unknown;
    sorRpc?: unknown;
  }
}

export function modelCatalog(): void {
  publish("RerozoraModelCatalog", { combine });
}

/** The models that can be used, in the catalog's order. */
export function combine(catalog: unknown): CatalogModel[] {
  // An answer without a list is an error, which load shows as unavailable. An empty list is a
  // valid answer and gives an empty catalog.
  const { models } = recordOf(catalog);
  if (!Array.isArray(models)) throw new Error("Model access unavailable");
  // The key is taken from key or else from model_key, and a model with neither is dropped. A model
  // that states no status counts as active.
  return recordsOf(models)
    .map((model) => ({ ...model, key: looseTextOf(model.key) || looseTextOf(model.model_key) }))
    .filter((model: CatalogModel) => model.key && textOf(model.status, "active").toLowerCase() === "active")
    .sort((one: CatalogModel, other: CatalogModel) => orderOf(one) - orderOf(other));
}

/**
 * Models without a usable order go behind those numbered below 9999. Sorting is stable, so equal
 * numbers keep the order of the answer.
 */
const orderOf = ({ sort_order }: Fields): number => numberOf(sort_order, 9999);

type Rpc = (name: string, given: Fields) => Promise<unknown>;

/**
 * Looked up again for each load, so a host that publishes its functions late is found by the next
 * one.
 */
function transport(): Rpc {
  const { edge, rpc } = recordOf(installation().modelTransport);
  // The configured pair counts only if both are functions. Otherwise the two window values are
  // tried, where edge merely has to be present. In both cases the call goes to the rpc function,
  // not to edge.
  const call = typeof edge === "function" && typeof rpc === "function" ? rpc : window.edge && window.sorRpc;
  if (typeof call !== "function") throw new Error("Model access unavailable");
  return call as Rpc;
}

/**
 * Comparing with true makes a host that published nothing count as a refusal.
 */
export const mayChooseModels = (): boolean => findPublished("RerozoraInternalAccess")?.canOpen() === true;

/**
 * In milliseconds, so five minutes.
 */
const RECHECK_INTERVAL = 300_000;
/**
 * This key is exempt from the check against the catalog, so a story that uses it keeps it even if
 * the service doesn't list it.
 */
const DEFAULT_MODEL = "fixture-default";

/** Lets a founder choose a model. Access to one can end at any time, so the list is read again regularly. */
export const setupRerozoraModels: Mount = (app, place) => {
  const { model: story } = app;
  // The controller itself is passed as the listener options below, because it has the signal
  // property that they need. One abort removes all these listeners.
  const lifetime = new AbortController();
  const loads = latest();
  let models: CatalogModel[] = [];
  let state: "idle" | "loading" | "ready" | "unavailable" = "idle";

  async function load(): Promise<void> {
    if (!mayChooseModels()) return;
    // Loads can overlap, as the timer, a click and a return to the page all start one. Only the
    // newest may change the list and the state.
    const isLatest = loads.start();
    state = "loading";
    draw();
    try {
      const p_distribution = installation().distribution === "play" ? "PLAY_SFW" : "DIRECT";
      const answer = combine(await transport()("zeduzururizi_model_catalog", { p_distribution }));
      if (!isLatest()) return;
      models = answer;
      state = "ready";
      const { model: chosen = "" } = story.data.settings;
      // A model that can no longer be used is replaced by the automatic choice.
      if (chosen && chosen !== DEFAULT_MODEL && !isListed(chosen)) await choose("");
    } catch {
      // The failure of an older load must not wipe out what a newer one has shown or is about to
      // show.
      if (!isLatest()) return;
      models = [];
      state = "unavailable";
    }
    draw();
  }

  const isListed = (key: string) => models.some((model) => model.key === key);

  const choose = (key: string) =>
    story.change(({ settings }) => {
      settings.model = key;
    });

  async function chooseFrom(card: HTMLButtonElement): Promise<void> {
    const { model: key = "" } = card.dataset;
    card.disabled = true;
    await load();
    // The list may be minutes old when a card is clicked. If the model is gone after the reload,
    // nothing is saved and the new list simply appears without it.
    if (state === "ready" && isListed(key)) await choose(key);
    draw();
  }

  function draw(): void {
    // A load may still be running when the module is destroyed, and must not draw into a place
    // that is no longer its own.
    if (lifetime.signal.aborted) return;
    redraw(
      place,
      html`
        <h2>Available Models</h2>
        <p role="status">${STATUS_TEXTS[state]}</p>
        <div class="nav-list">${models.map((model) => card(model, story.data.settings.model === model.key))}</div>
        <button type="button" class="btn" data-refresh ${state === "loading" ? html`disabled` : ""}>
          Refresh model access
        </button>
      `,
    );
  }

  place.addEventListener(
    "click",
    ({ target }) => {
      const button = target instanceof Element ? target.closest("button") : null;
      // Cards carry data-model. The only other button is the one for refreshing.
      if (button?.dataset.model !== undefined) void chooseFrom(button);
      else if (button) void load();
    },
    lifetime,
  );
  // A hidden page skips its turns of the timer, and catches up as soon as it becomes visible
  // again.
  const loadIfVisible = () => {
    if (document.visibilityState === "visible") void load();
  };
  document.addEventListener("visibilitychange", loadIfVisible, lifetime);
  const timer = setInterval(loadIfVisible, RECHECK_INTERVAL);
  draw();
  void load();
  return {
    update: draw,
    destroy() {
      lifetime.abort();
      // The abort signal doesn't reach timers, so this one is stopped separately.
      clearInterval(timer);
    },
  };
};

const STATUS_TEXTS = {
  idle: "Load your account’s model catalog.",
  loading: "Loading model access…",
  ready: "",
  unavailable: "Model access unavailable",
};

const card = ({ key, label, style_note }: CatalogModel, isChosen: boolean): Markup =>
  html`<button type="button" class="tile nav-row" data-model="${key}" data-key="${key}"
      aria-pressed="${String(isChosen)}">
    <span class="nav-text">
      <strong>${textOf(label) || key}</strong>
      ${textOf(style_note) && html`<small>${textOf(style_note)}</small>`}
    </span>
  </button>`;
