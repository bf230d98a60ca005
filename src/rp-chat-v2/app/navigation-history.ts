import { recordOf, textsOf } from "../../kit/read";
import type { Toolbox } from "./toolbox";

/** Two screens that no longer exist. Their old addresses open the tools for continuity. */
const MOVED = new Set(["suggestions", "needs-attention"]);
export const redirectOldRoute = (route: string): string => (MOVED.has(route) ? "group/vesk" : route);

export const routeOfHash = (hash: string): string => hash.slice(2) || "chat";
const hashOfRoute = (route: string): string => `#/${route}`;

/** How the browser's history changes when the member goes to another screen. */
export type Step = { back: number } | "replace" | "push";

/**
 * Closing a tool goes back to the chat, and leaving an entry goes back to its list, so that the browser's Back never
 * shows a screen that was closed. All entries of a list share one place in the history. `before` lists the screens
 * behind the current one.
 */
export function stepTo(
  route: string,
  shown: string,
  before: readonly string[],
  { listAbove }: Pick<Toolbox, "listAbove">,
): Step {
  const list = listAbove(shown);
  const at = before.lastIndexOf(route);
  if (route === "chat" && at >= 0) return { back: before.length - at };
  if (route === list) return at === before.length - 1 && at >= 0 ? { back: 1 } : "replace";
  return list !== null && list === listAbove(route) ? "replace" : "push";
}

const KEY = "rerozoraRpScreens";
const screensBefore = (): string[] => textsOf(recordOf(history.state)[KEY]);

export interface NavigationHistory {
  /** Puts the route into the page's address. Returns how far its screen was scrolled when it was left. */
  go(route: string, leftAt: number): number;
  /** Called after the browser has gone back or forward by itself. Returns the same as `go`. */
  followBrowser(leftAt: number): number;
}

/** Keeps the current route in the page's address. Each entry of the browser's history lists the screens before it. */
export function navigationHistory(tools: Toolbox): NavigationHistory & { shown: string } {
  const scrolled = new Map<number, number>();
  const addressed = routeOfHash(location.hash);
  let shown = redirectOldRoute(addressed);
  const put = (how: "pushState" | "replaceState", route: string, before: readonly string[]) =>
    history[how]({ ...recordOf(history.state), [KEY]: before }, "", hashOfRoute(route));

  const list = tools.listAbove(shown);
  if (list !== null && screensBefore().length === 0) {
    put("replaceState", list, []);
    put("pushState", shown, [list]);
  } else if (shown !== addressed) put("replaceState", shown, screensBefore());
  let place = screensBefore().length;
  /**
   * Going back takes the browser a moment: it may still be under way until this time. If the member goes elsewhere
   * before it has arrived, the address follows afterwards.
   */
  let arrivesBy = 0;

  return {
    get shown() {
      return shown;
    },
    go(route, leftAt) {
      if (route === shown) return leftAt;
      if (performance.now() < arrivesBy) {
        shown = route;
        return 0;
      }
      scrolled.set(place, leftAt);
      const before = screensBefore();
      const step = stepTo(route, shown, before, tools);
      const left = shown;
      shown = route;
      if (typeof step === "object") {
        place = before.length - step.back;
        arrivesBy = performance.now() + 1000;
        history.go(-step.back);
        return scrolled.get(place) ?? 0;
      }
      if (step === "push") put("pushState", route, [...before, left]);
      else put("replaceState", route, before);
      place = screensBefore().length;
      return 0;
    },
    followBrowser(leftAt) {
      const arrived = redirectOldRoute(routeOfHash(location.hash));
      if (performance.now() < arrivesBy) {
        arrivesBy = 0;
        if (arrived !== shown) put("pushState", shown, [...screensBefore(), arrived]);
        place = screensBefore().length;
        return leftAt;
      }
      scrolled.set(place, leftAt);
      shown = arrived;
      const left = place;
      place = screensBefore().length;
      // A typed or followed address opens a new screen, which begins at its top.
      return place === left ? 0 : (scrolled.get(place) ?? 0);
    },
  };
}
