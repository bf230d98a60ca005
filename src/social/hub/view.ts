import { SocialError } from "../contracts";
import type { SocialOperations } from "../data";
import type { HubParams } from "./address";
import type { ViewName } from "./sections";

/**
 * A screen of the hub. It fills `place`, which isn't on the page yet, and resolves once it can be shown. Until then the
 * hub shows a spinner, and after a failure an error. The returned function is called when the member leaves the screen:
 * end timers and channels there.
 *
 *   export const requests: SocialView = async (place, params, hub) => {
 *     const { items } = await socialLayer().listConversations({ folder: "requests" });
 *     redraw(place, html`…${button("Accept", { action: "accept", value: id })}`);
 *     onPress(place, { accept: async ({ dataset }) => … });
 *   };
 *
 * To add a screen, list it in `conversations/views.ts` or `people/views.ts`. Elements with
 * `data-opens="${hubQuery("thread", { id })}"` open another screen by themselves.
 */
export type SocialView = (
  place: HTMLElement,
  params: Readonly<Record<string, string>>,
  hub: HubContext,
) => Promise<(() => void) | undefined>;

export type SocialViews = Partial<Record<ViewName, SocialView>>;

/**
 * What a view can ask of the hub. Answers may come after the member has left the view. Calls from then on do nothing:
 * they neither open another screen nor redraw the one that the member is typing in.
 */
export interface HubContext {
  session: Awaited<ReturnType<SocialOperations["session"]>>;
  /** Whether the member is still on this screen, however often it has been drawn again. */
  isHere(): boolean;
  nav: HubNavigation;
  /** The heading of a view below a section's own. */
  setTitle(text: string): void;
  /** "chat": the view fills the screen, and loads new messages itself when the connection is back. */
  setChrome(mode: string): void;
  /** Stores something in the address, for a reload and for Back, without drawing anything. */
  setParam(name: string, value: string | number | null | undefined): void;
  /** Draws the view again. */
  refresh(): Promise<void>;
  updateBadges(): void;
}

export interface HubNavigation {
  go(view: ViewName, params?: HubParams, options?: { replace?: boolean }): void;
  back(): void;
}

/** For a view that this build doesn't have. */
export const notBuilt =
  (name: ViewName): SocialView =>
  async () => {
    throw new SocialError("AWAITING_INTEGRATION", undefined, { op: name });
  };
