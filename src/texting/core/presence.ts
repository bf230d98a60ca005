/*
 * Keeps the session that marks a member as present in a scenario, and lets a background tick write
 * an unasked reply while it lasts. A start opens the session, heartbeats move its expiry forward
 * and an end revokes it; the tick reads the same record and counts its turns there. A tick that is
 * not allowed to write answers with a `skipped` reason, but one for an unknown session throws.
 */
import { textOf } from "../../kit/read";
import { type Action, castOf, isLive } from "./call";
import { generateReply, unitsUsed } from "./generating";
import { TextingRefusal, type TextingSession } from "./records";
import { backgroundAllowed, LIMITS, pickBackgroundThread } from "./rules";

/**
 * Counted from now, so a heartbeat renews the full 90 seconds and does not add to what was left.
 */
const expiry = (now: Date): string => new Date(now.getTime() + LIMITS.leaseMs).toISOString();

const ended = () => new TextingRefusal("SESSION_INACTIVE", "Session ended.");

const backgroundTick: Action = (call, input) => {
  const { store, now } = call;
  const session = store.sessions.find(({ id }) => id === input.session_id);
  if (!session) throw ended();
  const scenario = store.scenarios.find(({ id }) => id === session.scenario_id);
  // With `ignoresGap` a copy without the last time is checked. Only the gap rule falls away: the
  // expiry and the turn limit still hold.
  const allowed = backgroundAllowed({
    policy: store.policy,
    ...(scenario && { scenario }),
    session: call.ignoresGap ? { ...session, last_background_at: null } : session,
    now: now.getTime(),
  });
  if (!allowed.ok || !scenario) return { skipped: allowed.ok ? "BACKGROUND_OFF" : allowed.reason };
  if (unitsUsed(call) >= store.policy.sim_allowance_daily) return { skipped: "ALLOWANCE_EXHAUSTED" };
  const threads = store.threads.filter(({ scenario_id }) => scenario_id === scenario.id);
  const thread = pickBackgroundThread(threads, session.active_thread_id, call.random);
  if (!thread) return { skipped: "NO_OTHER_THREAD" };
  // Booked before the reply is attempted, so a tick that is refused below still counts towards the
  // limit and the gap.
  session.background_turns += 1;
  session.last_background_at = now.toISOString();
  const cast = castOf(call, thread.id);
  const key = textOf(input.idempotency_key);
  try {
    const answer = generateReply(call, { thread, scenario, key, type: "background", cast, sessionId: session.id });
    // A replayed key returns its first messages, which may lie in another thread than the one
    // picked this time. The messages therefore decide the id.
    return { thread_id: answer.messages[0]?.thread_id ?? thread.id, ...answer };
  } catch (failure) {
    if (failure instanceof TextingRefusal) return { skipped: failure.code };
    throw failure;
  }
};

/** While the member is in a scenario, characters may text first, and the story's clock can be changed. */
export const PRESENCE: Readonly<Record<string, Action>> = {
  session_start({ store, now, newId }, { scenario_id, thread_id }) {
    // Revokes earlier sessions before the new one is added; `??=` keeps the time of those that had
    // already ended.
    for (const open of store.sessions) open.revoked_at ??= now.toISOString();
    const session: TextingSession = {
      id: newId(),
      scenario_id: textOf(scenario_id),
      active_thread_id: textOf(thread_id) || null,
      expires_at: expiry(now),
      revoked_at: null,
      background_turns: 0,
      last_background_at: null,
    };
    store.sessions.push(session);
    return { session };
  },
  heartbeat({ store, now }, { session_id, thread_id }) {
    const session = store.sessions.find(({ id }) => id === session_id);
    if (!session || !isLive(session, now)) throw ended();
    Object.assign(session, { expires_at: expiry(now), active_thread_id: textOf(thread_id) || null });
    return { session };
  },
  session_end({ store, now }, { session_id }) {
    const session = store.sessions.find(({ id }) => id === session_id);
    // Ending a session twice keeps the first time.
    if (session) session.revoked_at ??= now.toISOString();
    return { ended: true };
  },
  background_tick: backgroundTick,
};
