import "./themes.css";
import "./comfort.css";
import "./artwork.css";
import { deviceStore } from "../../kit/storage";
import { whenPageRestored } from "../../kit/wait";
import { lookOf } from "./look";
import { PREFERENCES_KEY, storedPreferences } from "./record";

declare global {
  interface Window {
    /** Applies the device's preferences to the page. */
    applyRerozoraPreferences?: () => void;
  }
}

/**
 * Applies the preferences before the page is shown, and again if they have changed since: in another tab, or while the
 * page was in the back/forward cache.
 */
export function appPreferences(): void {
  window.applyRerozoraPreferences = applyPreferences;
  applyPreferences();
  whenPageRestored(applyPreferences);
  window.addEventListener("storage", ({ key }) => {
    if (key === PREFERENCES_KEY) applyPreferences();
  });
}

export function applyPreferences(): void {
  const root = document.documentElement;
  const { attributes, properties } = lookOf(storedPreferences(deviceStore));
  for (const [name, value] of Object.entries(attributes)) root.setAttribute(name, value);
  for (const [name, value] of Object.entries(properties)) root.style.setProperty(name, value);
  // Phones give their own bars the colour of the page.
  const room = getComputedStyle(root).getPropertyValue("--room");
  document.querySelector('meta[name="theme-color"]')?.setAttribute("content", room);
}
