/*
 * Mounts the message screens in a host's element and switches between them. `open` ends the
 * previous screen, takes a new number and runs the next screen with a `Stage` bound to that
 * number. Screens share one `place`, so a slow screen has to ask `isShown` before it draws.
 */
import "./screens.css";
import { elementOf, html } from "../../kit/html";
import type { RerozoraMessagingApi } from "../../social/transport/messaging-api";
import { validateRpUiAdapter } from "../adapter";
import { conversation } from "./conversation";
import { inbox } from "./inbox";
import type { Screen } from "./stage";

export interface MessagesOptions {
  root: unknown;
  api: RerozoraMessagingApi;
  rpUi: unknown;
  onProfile(memberId: string): void;
  onError(failure: Error): void;
}

export interface MessagesScreens {
  openThread(id: string): void;
  openInbox(): void;
  destroy(): void;
}

/** Shows conversations on a separate page, for hosts without the hub. */
export async function mountSocialMessages(options: MessagesOptions): Promise<MessagesScreens> {
  const { root, api, rpUi, onProfile, onError } = options;
  const ui = validateRpUiAdapter(rpUi);
  const me = await api.me();
  if (!(root instanceof Element)) throw new Error("A real Messages screen root is required");
  const place = elementOf(html`<section class="member-messages"></section>`);
  root.append(place);
  /** Counts the opened screens. A screen is outdated as soon as another one has been opened. */
  let opened = 0;
  let isDestroyed = false;
  const endings: (() => void)[] = [];

  function act(work: () => unknown): void {
    // Starting from a resolved promise turns a synchronous throw in `work` into a rejection, so
    // both kinds of failure reach the same handler.
    Promise.resolve()
      .then(work)
      .catch((failure: unknown) => {
        if (!isDestroyed) onError(failure instanceof Error ? failure : Object.assign(new Error(), failure));
      });
  }

  function leave(): void {
    opened += 1;
    // `splice(0)` empties the list before the first function runs, so none of them can run a
    // second time.
    for (const end of endings.splice(0)) {
      try {
        end();
      } catch {
        // The remaining functions still have to run.
      }
    }
  }

  function open(screen: Screen): void {
    if (isDestroyed) return;
    leave();
    // Taken after `leave` has counted up. If this screen gets 3, opening the next one makes
    // `opened` 4 and `isShown` false for good.
    const mine = opened;
    const isShown = () => mine === opened;
    const onLeave = (end: () => void) => {
      // A screen that registers something after it was left gets it ended at once, because its
      // turn in `leave` is over.
      if (isShown()) endings.push(end);
      else end();
    };
    act(() => screen({ api, ui, me, place, isShown, onLeave, act, open, onProfile }));
  }

  open(inbox);
  return {
    openThread: (id) => open(conversation(id)),
    openInbox: () => open(inbox),
    destroy() {
      if (isDestroyed) return;
      isDestroyed = true;
      leave();
      place.remove();
    },
  };
}
