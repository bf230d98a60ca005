import type { RpChatApp } from "./app-types";

/**
 * Runs a pass over the root's fresh elements now and after every redraw. Passes run in the order of their set-up, and
 * one that finds its work done changes nothing. The answer ends it.
 */
export function afterRedraw({ root }: Pick<RpChatApp, "root">, pass: () => void): () => void {
  const observer = new MutationObserver(pass);
  observer.observe(root, { childList: true });
  pass();
  return () => observer.disconnect();
}
