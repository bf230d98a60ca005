import type { RpChatApp } from "./app-types";

/** Puts the cursor into the message field on a computer. On a phone that would open the keyboard over the story. */
export function focusMessageField({ root }: Pick<RpChatApp, "root">): boolean {
  const text = root.querySelector<HTMLElement>("#message-input");
  if (!text || !matchMedia("(hover: hover) and (pointer: fine)").matches) return false;
  text.focus({ preventScroll: true });
  return true;
}
