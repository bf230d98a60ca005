import { recordOf, textsOf } from "../../kit/read";
import type { Toolbox } from "./toolbox";

/** Two screens that no longer exist; whoever still has their address finds continuity instead. */
const MOVED = new Set(["suggestions", "needs-attention"]);
export const keptRoute = (route: string): string => (MOVED.has(route) ? "group/vesk" : route);

export const routeOfHash = (hash: string): string => hash.slice(2) || "chat";
const hashOfRoute = (route: string): string => `#/${route}`;

/** How one gets from one screen to another in the browser's history. */
export type Step = { back: number } | "replace" | "push";

/**
 * Whoever closes a tool goes back to the chat, and whoever leaves an entry goes back to its list: the browser's Back
 * then never leads through what they have closed. All that lies below a list's address shares one entry of the history.
 * `before` are the screens behind the current one.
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

export interface Visits {
  /** Notes in the page's address where the member goes. Returns how far the screen was scrolled when it was left. */
  go(route: string, leftAt: number): number;
  /** The browser has gone elsewhere by itself. */
  moved(leftAt: number): number;
}

/** Keeps the routes in the page's address. Each entry of the browser's history knows which screens lie behind it. */
export function visitsOf(tools: Toolbox): Visits & { shown: string } {
  const scrolled = new Map<number, number>();
  const addressed = routeOfHash(location.hash);
  let shown = keptRoute(addressed);
  const put = (how: "pushState" | "replaceState", route: string, before: readonly string[]) =>
    history[how]({ ...recordOf(history.state), [KEY]: before }, "", hashOfRoute(route));

  const list = tools.listAbove(shown);
  if (list !== null && screensBefore().length === 0) {
    put("replaceState", list, []);
    put("pushState", shown, [list]);
  } else if (shown !== addressed) put("replaceState", shown, screensBefore());
  let place = screensBefore().length;
  /** Until when the browser may be on its way back. Where the member goes meanwhile is noted once it has arrived. */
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
    moved(leftAt) {
      const arrived = keptRoute(routeOfHash(location.hash));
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
      // An address that was typed or followed is a new screen, not one to come back to.
      return place === left ? 0 : (scrolled.get(place) ?? 0);
    },
  };
}
