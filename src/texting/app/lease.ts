import { latest } from "../../kit/latest";
import { type Fields, recordOf, textOf } from "../../kit/read";
import { isUnanswered } from "../../kit/reason";
import { callTexting, sendKey } from "../client";
import type { TextingSession } from "../core/records";
import { LIMITS } from "../core/rules";
import { hearTime } from "./service-time";

/**
 * The member's presence in a scenario: only while it lasts may characters text unasked, and the story's clock be moved.
 * There is one at a time, and what belongs to an earlier one changes nothing any more.
 */
export interface Lease {
  readonly session: TextingSession | null;
  enter(scenarioId: string, threadId?: string | null): Promise<void>;
  leave(): Promise<void>;
}

const HEARTBEAT = 30_000;
const BACKGROUND = 50_000;
const AGAIN = 10_000;
/** After these, no character will text until the scenario is entered anew. */
const OVER = new Set(["ALLOWANCE_EXHAUSTED", "BACKGROUND_LIMIT", "SESSION_EXPIRED"]);

/** A lease lasts a known while from when it was given, which tells the service's time. */
const hearLease = (answer: Fields): void =>
  hearTime(Date.parse(textOf(recordOf(answer.session).expires_at)) - LIMITS.leaseMs);

export function createLease(): Lease {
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
    const turn = { session_id: session.id, idempotency_key: `bg:${sendKey()}` };
    const answer = await callTexting("background_tick", turn).catch(() => null);
    if (!answer || !isCurrent()) return;
    if (answer.thread_id) window.dispatchEvent(new Event("texting:refresh"));
    if (OVER.has(String(answer.skipped))) clearInterval(background);
  }

  const lease: Lease = {
    get session() {
      return session;
    },
    async enter(scenarioId, threadId = null) {
      // Whoever looks elsewhere comes back by way of the same screen.
      if (document.visibilityState === "hidden") return;
      thread = threadId;
      if (scenario === scenarioId && session) return;
      const left = lease.leave();
      const isCurrent = entries.start();
      await left;
      if (!isCurrent()) return;
      scenario = scenarioId;
      const opened = await callTexting<Fields & { session: TextingSession }>("session_start", {
        scenario_id: scenarioId,
        thread_id: threadId,
      }).catch((cause) => {
        if (isCurrent() && isUnanswered(cause))
          heartbeat = setTimeout(() => void lease.enter(scenarioId, thread), AGAIN);
        return null;
      });
      if (!opened) return;
      if (!isCurrent()) {
        void callTexting("session_end", { session_id: opened.session.id }).catch(() => {});
        return;
      }
      session = opened.session;
      hearLease(opened);
      const { id } = session;
      heartbeat = setInterval(() => {
        callTexting("heartbeat", { session_id: id, thread_id: thread })
          .then(hearLease)
          .catch((cause) => {
            // It outlasts two beats that got lost.
            if (isCurrent() && !isUnanswered(cause)) stop();
          });
      }, HEARTBEAT);
      background = setInterval(() => void tick(isCurrent), BACKGROUND);
    },
    async leave() {
      entries.drop();
      const before = session;
      stop();
      scenario = null;
      if (before) await callTexting("session_end", { session_id: before.id }).catch(() => {});
    },
  };
  return lease;
}
