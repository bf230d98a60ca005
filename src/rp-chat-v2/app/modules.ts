import { html, type Markup } from "../../kit/html";
import type { RpChatApp } from "./app-types";
import type { Mount, MountedModule } from "./tool";

/** A place in a screen's markup for the module of this name. In a closed disclosure it stays empty until that opens. */
export const place = (module: string): Markup => html`<div data-module="${module}"></div>`;

/** The place of a screen that is one module. */
export const SCREEN = "screen";

/**
 * Whether something happened in a module, whose own business it is then; also where it has taken the
 * control away since.
 */
export const isInModule = (event: Event): boolean =>
  event.composedPath().some((place) => place instanceof Element && place.matches("[data-module]"));

export interface Modules {
  /** Mounts what the screen has a place for. */
  mount(): void;
  /** The same after the story has changed, which all that stood there already are told. */
  update(): void;
  /** Ends all of them, while they are still on the page. */
  end(): void;
}

export function modulesOn(app: RpChatApp): Modules {
  const mounted = new Map<HTMLElement, MountedModule>();

  function end(host: HTMLElement): void {
    const module = mounted.get(host);
    mounted.delete(host);
    reported(() => module?.destroy());
  }

  const rest = () => app.tools.at(app.state.route)?.rest ?? "";

  function mountAt(host: HTMLElement): void {
    const found = app.tools.at(app.state.route);
    const screen = found?.tool.screen;
    const name = host.dataset.module ?? "";
    const mountHere: Mount | undefined =
      name === SCREEN && typeof screen === "object" ? screen.module : app.tools.module(name);
    const module = reported(() => mountHere?.(app, host, rest()));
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
        if (host.isConnected) reported(() => module.update(rest()));
        else end(host);
      }
      mount();
    },
    end: () => [...mounted.keys()].forEach(end),
  };
}

const NOTHING: MountedModule = { update() {}, destroy() {} };

/** A module that fails takes nothing else along. */
function reported<Result>(work: () => Result): Result | undefined {
  try {
    return work();
  } catch (failure) {
    reportError(failure);
    return undefined;
  }
}
