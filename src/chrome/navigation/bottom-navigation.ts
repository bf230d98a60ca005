import "./bottom-navigation.css";
import { currentPage } from "../../kit/address";
import { draw } from "../../kit/html";
import { publish } from "../../kit/publish";
import { fallbackOptions } from "./fallback-options";
import { tabs } from "./tabs";

declare global {
  interface Window {
    /** Fills an element with the five tabs, for screens that build their own navigation. */
    mountRerozoraNavigation?: (nav?: Element | null) => void;
  }
}

/**
 * The build writes the tabs into each page. Screens that are drawn later ask for theirs by `mountRerozoraNavigation`.
 */
export function bottomNavigation(): void {
  publish("mountRerozoraNavigation", mountNavigation);
  fallbackOptions();
}

function mountNavigation(nav?: Element | null): void {
  if (!nav) return;
  nav.setAttribute("aria-label", "Main navigation");
  draw(nav, tabs(currentPage(), document.documentElement.dataset.root ?? "./"));
}
