/*
 * Shows the state of the update manager as a card on the "about" view of the settings and passes
 * the member's clicks on to it. The card keeps no state of its own: each redraw takes a new
 * snapshot and sets texts, buttons and the progress bar from it. Redraws come from the returned
 * show function and from changes of focus.
 */
import "./update-panel.css";
import { currentPage } from "../kit/address";
import { elementOf, html } from "../kit/html";
import { partOf } from "../kit/part-of";
import { addPass } from "../kit/passes";
import { whenPageIsSetUp } from "../kit/wait";
import type { HealthMonitor } from "./core/health-monitor";
import type { UpdateManager, UpdateSnapshot } from "./core/update-manager";

export interface PanelParts {
  updates: UpdateManager;
  health: HealthMonitor;
  platform: string;
}

const PANEL = "sor-update-status";
const STORE = "android-play";

/**
 * The "App updates" card of the settings. It is created once and then updated in place: a button that is replaced while
 * the member presses it would miss the click.
 */
export function updatePanel(parts: PanelParts): { show(): void } {
  // Does nothing while the card isn't in the document, so callers needn't know which page is open.
  const show = () => {
    const panel = document.getElementById(PANEL);
    if (panel) fill(panel, parts);
  };
  const mount = () => {
    const main = document.querySelector("main");
    // Makes repeated calls harmless: a card that is already there isn't added twice.
    if (!isAboutPage() || !main || document.getElementById(PANEL)) return;
    main.append(newPanel(parts));
    show();
  };
  whenPageIsSetUp(() => {
    if (currentPage() === "settings") addPass("app-updates", mount);
  });
  // An update can't be applied while a field has the focus, so the button's state depends on it.
  document.addEventListener("focusout", () => setTimeout(show, 0));
  // By the time of focusin the focus has already moved, so this redraw needs no delay.
  document.addEventListener("focusin", show);
  return { show };
}

const isAboutPage = (): boolean =>
  currentPage() === "settings" && new URLSearchParams(location.search).get("view") === "about";

function newPanel({ updates, health, platform }: PanelParts): HTMLElement {
  const panel = elementOf(html`
    <section id="${PANEL}" class="preference-card">
      <h3>App updates</h3>
      <p data-version role="status"></p>
      <p data-notes class="update-notes" hidden></p>
      <progress data-progress max="100" aria-label="Update progress" hidden></progress>
      <div class="update-actions">
        <button type="button" class="button quiet" data-check>Check for updates</button>
        <button type="button" class="button" data-act hidden></button>
      </div>
      <p data-unavailable>Updates are unavailable until the app update service is connected.</p>
    </section>`);
  panel.querySelector("[data-check]")?.addEventListener("click", () => {
    // A check that fails still resolves, with the failure in its state. Without this test it would
    // look like a success to the health monitor.
    const verify = ({ state }: UpdateSnapshot) => state !== "failed" && state !== "unavailable";
    void health.track("updates", "check", () => updates.check(), { verify });
  });
  panel.querySelector("[data-act]")?.addEventListener("click", () => {
    // Decided at the moment of the click, because one button serves several steps. On "windows"
    // the first press downloads the available release, and a later one, in the state
    // "ready_to_install", applies it. The web app and the store have no separate download, so they
    // go straight to apply.
    const downloads = platform !== "web" && platform !== STORE && updates.snapshot().state === "available";
    void (downloads ? updates.download() : updates.apply());
  });
  return panel;
}

function fill(panel: HTMLElement, { updates, platform }: PanelParts): void {
  const { state, installedVersion, release, progress } = updates.snapshot();
  const isConnected = updates.connected();
  const part = <Kind extends HTMLElement>(name: string) => partOf<Kind>(panel, `[data-${name}]`);
  // An empty text hides the element. Unchanged text isn't written again, so a redraw on a focus
  // change leaves the status region untouched.
  const say = (name: string, text: string) => {
    const element = part(name);
    element.hidden = text === "";
    if (element.textContent !== text) element.textContent = text;
  };
  // The state's underscores become spaces, as in "Installed version: 1.4.0 · ready to install".
  say("version", `Installed version: ${installedVersion} · ${state.replaceAll("_", " ")}`);
  // A release without notes is shown by its version, and without a release the line is hidden.
  say("notes", release ? release.notes || `Release ${release.version}` : "");
  say("act", actionLabel(state, platform));
  // Disabled while there is unsaved work, since the manager would refuse the step and the click
  // would seem to do nothing.
  part<HTMLButtonElement>("act").disabled = !updates.safe();
  part<HTMLButtonElement>("check").disabled = !isConnected || updates.busy;
  part("unavailable").hidden = isConnected;
  const gauge = part<HTMLProgressElement>("progress");
  // A finished download leaves the progress at 100, so the state has to be tested as well, or the
  // full bar would stay visible.
  gauge.hidden = progress === null || !["downloading", "installing"].includes(state);
  gauge.value = progress ?? 0;
}

/**
 * The empty label matters: it makes fill hide the button in states where the member has nothing to
 * start.
 */
function actionLabel(state: UpdateSnapshot["state"], platform: string): string {
  if (state === "ready_to_install") return "Install update";
  if (state !== "available") return "";
  if (platform === "web") return "Apply update";
  return platform === STORE ? "Update with Google Play" : "Download update";
}
