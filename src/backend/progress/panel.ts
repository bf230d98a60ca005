import "./panel.css";
import { assetAddress } from "../../kit/address";
import { elementOf, html } from "../../kit/html";
import { partOf } from "../../kit/part-of";
import { publish } from "../../kit/publish";
import { type Progress, progressOf } from "./reading";

/** One long task of the server, shown as a row of the floating panel. */
export interface ProgressTask {
  readonly busy: boolean;
  update(answer?: unknown): void;
  fail(message: string): void;
  dismiss(): void;
}

export interface ProgressPanel {
  /** Returns the running task with this key. If there is none, starts a new one in place of the finished one. */
  start(key: string, label?: string): ProgressTask;
}

declare global {
  interface Window {
    RerozoraProgress?: ProgressPanel;
  }
}

export function progressPanel(): void {
  const tasks = new Map<string, ProgressTask>();
  publish("RerozoraProgress", {
    start(key, label = "Autofill") {
      const running = tasks.get(key);
      if (running?.busy) return running;
      running?.dismiss();
      removeCompletedRow();
      const task = rowFor(label, () => {
        if (tasks.get(key) === task) tasks.delete(key);
      });
      tasks.set(key, task);
      return task;
    },
  });
}

/**
 * Removes the row of the last completed task. It is shown only until another task starts or completes: several such
 * rows would cover the page.
 */
let removeCompletedRow = (): void => {};

function rowFor(label: string, dismissed: () => void): ProgressTask {
  const row = elementOf(html`
    <div class="rerozora-progress-task" aria-busy="true">
      <strong>${label}</strong>
      <p role="status">Requesting…</p>
      <div class="rerozora-crystal-gauge is-indeterminate" aria-hidden="true">
        <img class="rerozora-crystal-art" src="${assetAddress("autofill/crystal-autofill-bar.png")}" alt="">
        <div class="rerozora-crystal-track"><div class="rerozora-crystal-fill"></div></div>
      </div>
      <progress class="rerozora-progress-native visually-hidden" max="100" aria-label="${label} progress"></progress>
      <span class="rerozora-progress-readout" aria-hidden="true"></span>
      <button type="button" class="button quiet">Hide</button>
    </div>
  `);
  const statusLine = partOf(row, "[role=status]");
  const gauge = partOf(row, ".rerozora-crystal-gauge");
  const native = partOf<HTMLProgressElement>(row, "progress");
  const readout = partOf(row, ".rerozora-progress-readout");
  const dismiss = partOf<HTMLButtonElement>(row, "button");
  let busy = true;

  const show = ({ state, status, percent }: Progress) => {
    busy = state === "pending";
    statusLine.textContent = status;
    if (percent === null) {
      native.removeAttribute("value");
      gauge.style.removeProperty("--crystal-progress");
    } else {
      native.value = percent;
      gauge.style.setProperty("--crystal-progress", `${percent}%`);
    }
    readout.textContent = percent === null ? "" : `${Math.round(percent)}%`;
    gauge.classList.toggle("is-indeterminate", percent === null && state !== "failed");
    gauge.classList.toggle("is-failed", state === "failed");
    gauge.classList.toggle("is-complete", state === "complete");
    row.setAttribute("aria-busy", String(busy));
    dismiss.textContent = busy ? "Hide" : "Dismiss";
    if (state === "complete" && removeCompletedRow !== remove) {
      removeCompletedRow();
      removeCompletedRow = remove;
    }
    // A member who has hidden the row still has to learn that the task failed.
    if (state === "failed" && !row.isConnected) panelElement().append(row);
  };
  const remove = () => {
    const panel = row.parentElement;
    row.remove();
    if (!busy) dismissed();
    if (panel?.childElementCount === 0) panel.remove();
  };
  dismiss.addEventListener("click", remove);
  panelElement().append(row);
  return {
    get busy() {
      return busy;
    },
    update: (answer) => show(progressOf(answer)),
    fail: (message) => show(progressOf({ ok: false, error: message })),
    dismiss() {
      busy = false;
      remove();
    },
  };
}

function panelElement(): HTMLElement {
  const existing = document.getElementById("rerozora-task-progress");
  if (existing) return existing;
  const panel = elementOf(html`<aside id="rerozora-task-progress" aria-label="Autofill background tasks"></aside>`);
  document.body.append(panel);
  // Pages add this much space at their end, so that members can scroll everything out from under the panel.
  const { style } = document.documentElement;
  const measuring = new ResizeObserver(() => {
    style.setProperty("--task-progress", `${panel.offsetHeight}px`);
    if (!panel.isConnected) measuring.disconnect();
  });
  measuring.observe(panel);
  return panel;
}
