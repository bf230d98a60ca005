import { html, type Markup } from "../../kit/html";
import type { RpChatApp } from "./app-types";
import type { Mount, MountedModule } from "./tool";

/** A place in a screen's markup for the module of this name. In a closed disclosure it stays empty until that opens. */
export const moduleSlot = (module: string): Markup => html`<div data-module="${module}"></div>`;

/** The name of the place on a screen that consists of one module. */
export const SCREEN = "screen";

/**
 * Whether an event happened in a module, which then handles it itself. This is also true for a control that the module
 * has removed in the meantime.
 */
export const isInModule = (event: Event): boolean =>
  event.composedPath().some((place) => place instanceof Element && place.matches("[data-module]"));

export interface Modules {
  /** Mounts a module in each empty place on the page. */
  mount(): void;
  /** Called after a change of the story. Updates the mounted modules, then mounts new ones. */
  update(): void;
  /** Destroys all modules. They must still be on the page. */
  destroy(): void;
}

export function modulesOn(app: RpChatApp): Modules {
  const mounted = new Map<HTMLElement, MountedModule>();

  function destroy(host: HTMLElement): void {
    const module = mounted.get(host);
    mounted.delete(host);
    runSafely(() => module?.destroy());
  }

  const rest = () => app.tools.at(app.state.route)?.rest ?? "";

  function mountAt(host: HTMLElement): void {
    const found = app.tools.at(app.state.route);
    const screen = found?.tool.screen;
    const name = host.dataset.module ?? "";
    const mountHere: Mount | undefined =
      name === SCREEN && typeof screen === "object" ? screen.module : app.tools.module(name);
    const module = runSafely(() => mountHere?.(app, host, rest()));
    mounted.set(host, module ?? NOTHING);
  }

  function mount(): void {
    for (const host of app.root.querySelectorAll<HTMLElement>("[data-module]")) {
      const isWaiting = host.parentElement?.closest("details:not([open]), [data-module]") != null;
      if (!mounted.has(host) && !isWaiting) mountAt(host);
    }
  }

  return {
    mount,
    update() {
      for (const [host, module] of [...mounted]) {
        if (host.isConnected) runSafely(() => module.update(rest()));
        else destroy(host);
      }
      mount();
    },
    destroy: () => [...mounted.keys()].forEach(destroy),
  };
}

const NOTHING: MountedModule = { update() {}, destroy() {} };

/** If a module fails, the failure is reported and the rest of the page keeps working. */
function runSafely<Result>(work: () => Result): Result | undefined {
  try {
    return work();
  } catch (failure) {
    reportError(failure);
    return undefined;
  }
}
