import type { Method } from "../../creators/shared/methods";

export const LAST_STEP: Record<Method, number> = { simple: 2, advanced: 6 };

/** A step of the creator, as the page's address names it. */
export interface Route {
  mode: Method;
  step: number;
}

/** Null for the choice between the two ways. A number past the last step means the last step. */
export function routeOf(hash: string): Route | null {
  const [, mode, number] = /^#(simple|advanced)\/(\d+)$/.exec(hash) ?? [];
  if (mode !== "simple" && mode !== "advanced") return null;
  return { mode, step: Math.min(Number(number), LAST_STEP[mode]) };
}

export function openRoute(route: Route | null): void {
  location.hash = route ? `${route.mode}/${route.step}` : "";
}

export const previousOf = ({ mode, step }: Route): Route | null => (step > 0 ? { mode, step: step - 1 } : null);

export const nextOf = ({ mode, step }: Route): Route => ({ mode, step: step + 1 });
