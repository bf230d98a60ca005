import { pageAddress } from "../../kit/address";
import { isRoot, type ViewName } from "./sections";

const CAPTION = "Real people, creators and conversations. Separate from your roleplays.";

/**
 * Sets the heading above the sections. Most views below a section replace it with their own as soon as they are drawn.
 * Only sections have a caption, so nothing moves then.
 */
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
