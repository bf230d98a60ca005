import { notLoaded } from "../../kit/not-loaded";
import { pause } from "../../kit/wait";
import type { RpChatApp } from "../app/app-types";
import { toast } from "../app/toast";
import type { Mount, MountedModule } from "../app/tool";

const LAZY_MODULES: (() => Promise<Mount>)[] = [];

/** Loads a module only when it is opened, or some time after the chat, so that the chat itself opens faster. */
export function lazyModule(load: () => Promise<Mount>): Mount {
  LAZY_MODULES.push(load);
  return (app, place, rest) => {
    let shown = rest;
    let module: MountedModule | null = null;
    let hasEnded = false;
    place.ariaBusy = "true";
    load().then(
      (mount) => {
        place.ariaBusy = null;
        if (!hasEnded) module = mount(app, place, shown);
      },
      () => {
        place.ariaBusy = null;
        if (!hasEnded) showUnloaded(app, place);
      },
    );
    return {
      update(rest) {
        shown = rest;
        module?.update(rest);
      },
      destroy() {
        hasEnded = true;
        module?.destroy();
      },
    };
  };
}

/**
 * Loads all modules in advance while there is a connection. Later there may be none, or a new version of the site that
 * no longer has these files. If one of them can't be loaded, the others wait until they are opened.
 */
export async function preloadModules(): Promise<void> {
  await pause(PRELOAD_DELAY);
  try {
    for (const load of LAZY_MODULES) if (navigator.onLine) await load();
  } catch {
    // The member is told when they open the module.
  }
}

const PRELOAD_DELAY = 2_000;

/** Retry reloads the page, since a page never requests a file again that failed to load. Typed words are kept. */
function showUnloaded(app: RpChatApp, place: HTMLElement): void {
  const retry = () => {
    if (navigator.onLine) return location.reload();
    toast(app, "No connection.");
    showUnloaded(app, place);
  };
  place.replaceChildren(notLoaded("This could not be loaded. Your story is safe.", retry));
}
