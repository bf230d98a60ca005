import { latest } from "../../kit/latest";
import { type Fields, recordOf, textOf } from "../../kit/read";
import { isUnanswered } from "../../kit/reason";
import { callTexting, newMessageKey } from "../client";
import type { TextingSession } from "../core/records";
import { LIMITS } from "../core/rules";
import { setServiceTime } from "./service-time";

/**
 * The member's presence in a scenario. Only while it lasts can characters text first, and can the member change the
 * story's clock. There is one presence at a time. Late answers for an earlier one are ignored.
 */
export interface Presence {
  readonly session: TextingSession | null;
  enter(scenarioId: string, threadId?: string | null): Promise<void>;
  leave(): Promise<void>;
}

const HEARTBEAT_INTERVAL = 30_000;
const BACKGROUND_INTERVAL = 50_000;
const RETRY_DELAY = 10_000;
/** After one of these answers, no character will text until the member enters the scenario again. */
const OVER = new Set(["ALLOWANCE_EXHAUSTED", "BACKGROUND_LIMIT", "SESSION_EXPIRED"]);

/** A session always lasts equally long, so the time at which it expires tells the service's current time. */
const updateServiceTime = (answer: Fields): void =>
  setServiceTime(Date.parse(textOf(recordOf(answer.session).expires_at)) - LIMITS.leaseMs);

export function createPresence(): Presence {
  const entries = latest();
  let session: TextingSession | null = null;
  let scenario: string | null = null;
  let thread: string | null = null;
  let heartbeat: ReturnType<typeof setInterval> | undefined;
  let background: ReturnType<typeof setInterval> | undefined;

  function stop(): void {
    clearInterval(heartbeat);
    clearInterval(background);
    session = null;
  }

  async function tick(isCurrent: () => boolean): Promise<void> {
    if (!session || document.visibilityState === "hidden") return;
    const turn = { session_id: session.id, idempotency_key: `bg:${newMessageKey()}` };
    const answer = await callTexting("background_tick", turn).catch(() => null);
    if (!answer || !isCurrent()) return;
    if (answer.thread_id) window.dispatchEvent(new Event("texting:refresh"));
    if (OVER.has(String(answer.skipped))) clearInterval(background);
  }

  const presence: Presence = {
    get session() {
      return session;
    },
    async enter(scenarioId, threadId = null) {
      // When the member returns to the tab, the screen opens again and calls this again.
      if (document.visibilityState === "hidden") return;
      thread = threadId;
      if (scenario === scenarioId && session) return;
      const left = presence.leave();
      const isCurrent = entries.start();
      await left;
      if (!isCurrent()) return;
      scenario = scenarioId;
      const opened = await callTexting<Fields & { session: TextingSession }>("session_start", {
        scenario_id: scenarioId,
        thread_id: threadId,
      }).catch((cause) => {
        if (isCurrent() && isUnanswered(cause))
          heartbeat = setTimeout(() => void presence.enter(scenarioId, thread), RETRY_DELAY);
        return null;
      });
      if (!opened) return;
      if (!isCurrent()) {
        void callTexting("session_end", { session_id: opened.session.id }).catch(() => {});
        return;
      }
      session = opened.session;
      updateServiceTime(opened);
      const { id } = session;
      heartbeat = setInterval(() => {
        callTexting("heartbeat", { session_id: id, thread_id: thread })
          .then(updateServiceTime)
          .catch((cause) => {
            // A presence outlasts two lost heartbeats, so a missing answer doesn't end it.
            if (isCurrent() && !isUnanswered(cause)) stop();
          });
      }, HEARTBEAT_INTERVAL);
      background = setInterval(() => void tick(isCurrent), BACKGROUND_INTERVAL);
    },
    async leave() {
      entries.drop();
      const before = session;
      stop();
      scenario = null;
      if (before) await callTexting("session_end", { session_id: before.id }).catch(() => {});
    },
  };
  return presence;
}
