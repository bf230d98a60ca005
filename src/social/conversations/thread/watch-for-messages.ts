import { socialLayer } from "../../data";

const RECHECK_INTERVAL = 15_000;

/**
 * Calls `look` whenever there may be new messages: when the service announces some, every few seconds, and when the
 * connection is back.
 */
export function watchForMessages(conversationId: string, look: () => void, signal: AbortSignal): void {
  const layer = socialLayer();
  if (layer.supports("subscribe")) {
    layer.subscribe(conversationId, look, look).then(
      (stop) => (signal.aborted ? stop() : signal.addEventListener("abort", stop)),
      () => {},
    );
  }
  if (layer.mode() === "live") {
    const ticking = setInterval(() => document.hidden || look(), RECHECK_INTERVAL);
    signal.addEventListener("abort", () => clearInterval(ticking));
  }
  window.addEventListener("online", look, { signal });
}
