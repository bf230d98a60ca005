import "./themes.css";
import "./comfort.css";
import "./artwork.css";
import { deviceStore } from "../../kit/storage";
import { whenBroughtBack } from "../../kit/wait";
import { lookOf } from "./look";
import { PREFERENCES_KEY, storedPreferences } from "./record";

declare global {
  interface Window {
    /** Gives the page the look that the device's preferences ask for. */
    applyRerozoraPreferences?: () => void;
  }
}

/**
 * Dresses the page before it shows, and again when the preferences change elsewhere: in another tab, or before Back.
 */
export function appPreferences(): void {
  window.applyRerozoraPreferences = applyPreferences;
  applyPreferences();
  whenBroughtBack(applyPreferences);
  window.addEventListener("storage", ({ key }) => {
    if (key === PREFERENCES_KEY) applyPreferences();
  });
}

export function applyPreferences(): void {
  const root = document.documentElement;
  const { attributes, properties } = lookOf(storedPreferences(deviceStore));
  for (const [name, value] of Object.entries(attributes)) root.setAttribute(name, value);
  for (const [name, value] of Object.entries(properties)) root.style.setProperty(name, value);
  // A phone paints its own frame in the colour of the room.
  const room = getComputedStyle(root).getPropertyValue("--room");
  document.querySelector('meta[name="theme-color"]')?.setAttribute("content", room);
}
