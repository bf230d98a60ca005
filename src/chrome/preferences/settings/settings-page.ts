import "./settings.css";
import { pageAddress } from "../../../kit/address";
import { closestTo } from "../../../kit/closest-to";
import { onPageEvent } from "../../../kit/events";
import { draw } from "../../../kit/html";
import { markFieldsSaved } from "../../../kit/mark-fields-saved";
import { deviceStore } from "../../../kit/storage";
import { applyPreferences } from "../apply";
import { addRerozoraImagePickers } from "../image-cards";
import { openPreferences, PREFERENCES_KEY } from "../record";
import { showStatus } from "../status";
import { settingsAddress, showChosen, storeChanges } from "./controls";
import { explainDeletion } from "./delete-account";
import { type Screen, screenOf } from "./screens";

/** Shows the settings screen that the address names as `view`. Each change is stored and applied at once. */
export function settingsPage(): void {
  const view = new URLSearchParams(location.search).get("view") || "main";
  if (view === "help") {
    location.replace(pageAddress("support"));
    return;
  }
  const content = document.querySelector("#settings-content");
  if (!content) return;

  const preferences = openPreferences(deviceStore);
  const save = () => {
    const kept = preferences.save();
    showChosen(content, preferences.record);
    // These are choices, not typed words: no update of the app has to wait for them, even if they couldn't be saved.
    markFieldsSaved(content);
    if (kept) showStatus("Preferences saved on this device.", "done");
    else showStatus("Could not save. Try a smaller background image.", "failed");
    if (kept) applyPreferences();
    return kept;
  };

  const screen = screenOf(view);
  document.title = `${screen.heading} · ZeduzuruRizi`;
  if (STYLED_VIEWS.has(view)) document.querySelector(".app-settings")?.classList.add(`settings-${view}-view`);
  document.querySelector("#settings-back")?.setAttribute("href", backAddress(screen.back));
  write("#settings-heading", screen.heading);
  write("#settings-caption", screen.caption);
  const show = () => {
    draw(content, screen.content(preferences.record));
    const pictures = content.querySelector(".appearance-images");
    if (pictures) addRerozoraImagePickers(pictures, preferences.record, save);
    showChosen(content, preferences.record);
  };
  show();
  storeChanges(content, preferences.record, save);
  window.addEventListener("storage", ({ key }) => {
    if (key !== PREFERENCES_KEY) return;
    preferences.follow();
    show();
  });
  content.addEventListener("click", (event) => {
    if (closestTo(event, "[data-delete-account]")) explainDeletion();
  });
  // This screen shows who is signed in, and that may change in another tab.
  if (view === "account") onPageEvent("rerozora:session", show);
}

/** Screens with a look of their own. */
const STYLED_VIEWS = new Set(["main", "preferences", "appearance", "chat"]);

function backAddress(back: Screen["back"]): string {
  if (back === "home") return pageAddress("home");
  return settingsAddress(back === "main" ? undefined : back);
}

function write(selector: string, text: string): void {
  const element = document.querySelector(selector);
  if (element) element.textContent = text;
}
