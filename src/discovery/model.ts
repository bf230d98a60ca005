import { publish } from "../kit/publish";
import { bind } from "./binding";
import { apply, initial } from "./filter";
import { tokens, values } from "./item-values";
import { label } from "./label";
import { panelMarkup } from "./panel";
import { GROUPS } from "./taxonomy";

/**
 * The functions that filter stories. They store nothing: the Filters panel has the page's state. `html` returns a
 * string, for panels on other pages.
 */
const discovery = {
  groups: GROUPS,
  label,
  tokens,
  values,
  initial,
  apply,
  bind,
  html: (...given: Parameters<typeof panelMarkup>): string => String(panelMarkup(...given)),
} as const;

declare global {
  interface Window {
    RerozoraDiscovery?: typeof discovery;
  }
}

export function discoveryModel(): void {
  publish("RerozoraDiscovery", discovery);
}
