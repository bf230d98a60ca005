import { notLoaded } from "../../kit/not-loaded";
import { pause } from "../../kit/wait";
import type { RpChatApp } from "../app/app-types";
import { toast } from "../app/toast";
import type { Mount, MountedModule } from "../app/tool";

const LATE: (() => Promise<Mount>)[] = [];

/** A module comes after the chat itself, which opens sooner so. */
export function loadedLate(load: () => Promise<Mount>): Mount {
  LATE.push(load);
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
 * Loads what the tools are made of while there is a connection: later there may be none, or another version of the site
 * without these very files. Where one doesn't come, the others are left for when they are opened.
 */
export async function loadAhead(): Promise<void> {
  await pause(AFTER_THE_CHAT);
  try {
    for (const load of LATE) if (navigator.onLine) await load();
  } catch {
    // Said where it is opened.
  }
}

const AFTER_THE_CHAT = 2_000;

/** A page never asks twice for a file that didn't come. What is typed elsewhere in the story outlasts the reload. */
function showUnloaded(app: RpChatApp, place: HTMLElement): void {
  const retry = () => {
    if (navigator.onLine) return location.reload();
    toast(app, "There is no connection.");
    showUnloaded(app, place);
  };
  place.replaceChildren(notLoaded("This could not be loaded. Your story is safe.", retry));
}
