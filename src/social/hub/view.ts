import { SocialError } from "../contracts";
import type { SocialOperations } from "../data";
import type { HubParams } from "./address";
import type { ViewName } from "./sections";

/**
 * A screen of the hub. It fills its place, which isn't on the page yet, and answers once it is worth showing; until
 * then the hub says that it is coming. What it answers with is called when the member leaves it: end timers and
 * channels there. A failure is the hub's to show.
 *
 *   export const requests: SocialView = async (place, params, hub) => {
 *     const { items } = await socialLayer().listConversations({ folder: "requests" });
 *     redraw(place, html`…${button("Accept", { action: "accept", value: id })}`);
 *     onPress(place, { accept: async ({ dataset }) => … });
 *   };
 *
 * A screen is shown once it stands in its group's list: `conversations/views.ts` or `people/views.ts`. Elements with
 * `data-opens="${hubQuery("thread", { id })}"` lead to another one by themselves.
 */
export type SocialView = (
  place: HTMLElement,
  params: Readonly<Record<string, string>>,
  hub: HubContext,
) => Promise<(() => void) | undefined>;

export type SocialViews = Partial<Record<ViewName, SocialView>>;

/**
 * What a view can ask of the hub. Answers come late: whoever has gone on meanwhile is led nowhere, and loses none of
 * the letters that they write elsewhere.
 */
export interface HubContext {
  session: Awaited<ReturnType<SocialOperations["session"]>>;
  /** Whether its member is still on this screen, however often it was drawn anew. */
  isHere(): boolean;
  nav: HubNavigation;
  /** The heading of a view below a section's own. */
  setTitle(text: string): void;
  /** "chat": a conversation fills the screen, and renews itself when the connection is back. */
  setChrome(mode: string): void;
  /** Keeps something in the address, for a reload and for Back, without drawing anything. */
  setParam(name: string, value: string | number | null | undefined): void;
  /** Shows the view anew. */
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
