import type { RpChatApp } from "./app-types";

const SHOWN_FOR = 3600;
const timers = new WeakMap<HTMLElement, ReturnType<typeof setTimeout>>();

/** Says something in passing. The element is looked up each time, since a redraw replaces it. */
export function toast({ root }: Pick<RpChatApp, "root">, text: string): void {
  clearTimeout(timers.get(root));
  const find = () => root.querySelector("#toast");
  const element = find();
  if (!element) return;
  element.textContent = text;
  element.classList.add("shown");
  timers.set(
    root,
    setTimeout(() => find()?.classList.remove("shown"), SHOWN_FOR),
  );
}

export const dropToast = ({ root }: Pick<RpChatApp, "root">): void => clearTimeout(timers.get(root));
