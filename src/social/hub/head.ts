import { pageAddress } from "../../kit/address";
import { isRoot, type ViewName } from "./sections";

const CAPTION = "Real people, creators and conversations. Separate from your roleplays.";

/** The heading above the sections, until a view sets its own, which has no caption: the sections stay in place. */
export function showHead(view: ViewName): void {
  setHead("Social", isRoot(view) ? CAPTION : "");
  document.getElementById("settings-back")?.setAttribute("href", isRoot(view) ? pageAddress("home") : "#");
}

export function setHead(title: string, caption: string): void {
  const places = { "settings-heading": title, "settings-caption": caption };
  for (const [id, text] of Object.entries(places)) {
    const place = document.getElementById(id);
    if (place) place.textContent = text;
  }
}

/** Gives a conversation the whole screen. */
export const setChatMode = (on: boolean): void => void document.body.classList.toggle("sx-chat-mode", on);

export const isChatMode = (): boolean => document.body.classList.contains("sx-chat-mode");
