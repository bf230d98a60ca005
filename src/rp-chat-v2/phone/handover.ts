import { newId } from "../../kit/ids";
import { partner } from "../../kit/publish";
import { type Fields, recordOf, textOf } from "../../kit/read";
import { readJson, tabStore, writeJson } from "../../kit/storage";
import type { RpChatApp } from "../app/app-types";
import type { Conversations } from "./conversations";
import { type PhoneSnapshot, readPhone } from "./service";

/** What the phone knows of its story's messages, and what the story is to hear of them. */
export function phoneActivity(rpId: string, conversations: Conversations) {
  let last: PhoneSnapshot | null = null;
  /** How many of the conversations' changes it holds: the story is to hear of all. */
  let changesHeld = 0;
  return {
    async read(): Promise<PhoneSnapshot> {
      const changes = conversations.changes();
      last = await readPhone(rpId);
      changesHeld = changes;
      return last;
    },
    /** Gives it back to the story. Never fails. */
    async handOver(app: RpChatApp): Promise<void> {
      const known = last;
      if (!known) return;
      const isBehind = conversations.changes() !== changesHeld;
      const latest = isBehind ? conversations.settled().then(() => readPhone(rpId)) : Promise.resolve(known);
      await goOnAfter(await latest.catch(() => known), app, rpId);
    },
  };
}

const placeOf = (rpId: string): string => `rerozora.phone.handoff.${rpId}`;

/** The same phone activity is handed over under the same id, so that the story hears of it once. */
function requestId(rpId: string, { version, lastEvent }: PhoneSnapshot): string {
  const signature = JSON.stringify([version, lastEvent]);
  const kept = readJson(tabStore, placeOf(rpId), recordOf);
  const id = kept.signature === signature && textOf(kept.id) ? textOf(kept.id) : newId();
  writeJson(tabStore, placeOf(rpId), { signature, id });
  return id;
}

let stopWaiting: (() => void) | null = null;

/** The story goes on with what happened on the phone, if the service says so. */
async function goOnAfter(phone: PhoneSnapshot, app: RpChatApp, rpId: string): Promise<void> {
  const backend = partner("RerozoraBackend");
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
    // The story goes on without it.
  }
}

/** A reply that is being written is read to its end first. What stands in the composer stays there. */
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

/** Calls back at each word that something has changed; the word itself says no more. */
export async function onChanged(topic: string, hear: () => unknown): Promise<() => void> {
  const live = await partner("RerozoraBackend")?.live();
  if (!live) return () => {};
  const channel = live.channel(topic);
  channel.on("broadcast", { event: "changed" }, () => void Promise.resolve(hear()).catch(() => {}));
  channel.subscribe();
  return () => void Promise.resolve(live.removeChannel(channel)).catch(() => {});
}
