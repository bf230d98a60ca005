import "../../kit/toast.css";
import { toastDuration } from "../../kit/toast";
import type { RpChatApp } from "./app-types";

const timers = new WeakMap<HTMLElement, ReturnType<typeof setTimeout>>();

/**
 * Shows a short message for a moment. An open dialog covers the page, so it has a toast of its own. Both are looked up
 * each time, since a redraw replaces them.
 */
export function toast({ root }: Pick<RpChatApp, "root">, text: string): void {
  clearTimeout(timers.get(root));
  const places = () => root.querySelectorAll(".toast");
  for (const place of places()) {
    place.textContent = text;
    place.classList.add("shown");
  }
  timers.set(
    root,
    setTimeout(() => {
      for (const place of places()) place.classList.remove("shown");
    }, toastDuration(text)),
  );
}

export const dropToast = ({ root }: Pick<RpChatApp, "root">): void => clearTimeout(timers.get(root));
