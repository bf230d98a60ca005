import { newId } from "../../kit/ids";
import { findPublished } from "../../kit/publish";
import { type Fields, recordOf, textOf } from "../../kit/read";
import { readJson, tabStore, writeJson } from "../../kit/storage";
import type { RpChatApp } from "../app/app-types";
import type { Conversations } from "./conversations";
import { type PhoneSnapshot, readPhone } from "./service";

/** Reads the state of the phone, and tells the story what has happened there. */
export function phoneActivity(rpId: string, conversations: Conversations) {
  let last: PhoneSnapshot | null = null;
  /** What `conversations.changes()` said when `last` was read. If it has risen since, `last` isn't complete. */
  let changesAtRead = 0;
  return {
    async read(): Promise<PhoneSnapshot> {
      const changes = conversations.changes();
      last = await readPhone(rpId);
      changesAtRead = changes;
      return last;
    },
    /** Has the story continue from what happened on the phone. Never fails. */
    async handOver(app: RpChatApp): Promise<void> {
      const known = last;
      if (!known) return;
      const isBehind = conversations.changes() !== changesAtRead;
      const latest = isBehind ? conversations.settled().then(() => readPhone(rpId)) : Promise.resolve(known);
      await continueStoryAfter(await latest.catch(() => known), app, rpId);
    },
  };
}

const handoffKey = (rpId: string): string => `rerozora.phone.handoff.${rpId}`;

/** The same activity on the phone always has the same id, so that the story takes it in only once. */
function requestId(rpId: string, { version, lastEvent }: PhoneSnapshot): string {
  const signature = JSON.stringify([version, lastEvent]);
  const kept = readJson(tabStore, handoffKey(rpId), recordOf);
  const id = kept.signature === signature && textOf(kept.id) ? textOf(kept.id) : newId();
  writeJson(tabStore, handoffKey(rpId), { signature, id });
  return id;
}

let stopWaiting: (() => void) | null = null;

/**
 * Asks the service to continue the story with what happened on the phone, and reads the story again once that is done.
 */
async function continueStoryAfter(phone: PhoneSnapshot, app: RpChatApp, rpId: string): Promise<void> {
  const backend = findPublished("RerozoraBackend");
  if (!backend || !phone.version) return;
  const ask = async (action: string, input: Fields) =>
    recordOf(await backend.edge("zeduzururizi-rp-continuity", action, { rp_id: rpId, ...input }));
  const isCommitted = ({ status, continuation_message_id }: Fields) =>
    status === "committed" && Boolean(continuation_message_id);
  try {
    const answer = await ask("request", {
      handoff_request_id: requestId(rpId, phone),
      world_state_version: phone.version,
      client_observed_message_id: null,
    });
    if (isCommitted(answer)) return readStoryAgain(app, rpId);
    const topic = textOf(answer.realtime_topic);
    if (answer.status !== "pending" || !answer.handoff_id || !topic.startsWith("rp-continuity:")) return;
    stopWaiting?.();
    stopWaiting = await onChanged(topic, async () => {
      if (!isCommitted(await ask("status", { handoff_id: answer.handoff_id }))) return;
      stopWaiting?.();
      stopWaiting = null;
      readStoryAgain(app, rpId);
    });
  } catch {
    // The story continues without it.
  }
}

/** Reads the story again, but only after the reply that is being written. The text in the composer stays. */
function readStoryAgain({ model }: RpChatApp, rpId: string): void {
  const read = () => {
    if (model.activeId === rpId) model.refresh().catch(() => {});
  };
  if (!model.controller.active) {
    read();
    return;
  }
  const stop = model.on(() => {
    if (model.controller.active) return;
    stop();
    read();
  });
}

/** Calls `listener` whenever the service announces a change. The announcement doesn't say what has changed. */
export async function onChanged(topic: string, listener: () => unknown): Promise<() => void> {
  const live = await findPublished("RerozoraBackend")?.live();
  if (!live) return () => {};
  const channel = live.channel(topic);
  channel.on("broadcast", { event: "changed" }, () => void Promise.resolve(listener()).catch(() => {}));
  channel.subscribe();
  return () => void Promise.resolve(live.removeChannel(channel)).catch(() => {});
}
