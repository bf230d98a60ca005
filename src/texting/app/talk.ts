import { PATIENCE } from "../../backend/transport/patience";
import { isUnanswered } from "../../kit/reason";
import { sendingLine } from "../../kit/sending-line";
import { callTexting } from "../client";
import type { TextingMessage } from "../core/records";
import {
  isTemp,
  reconcileAcknowledgements,
  reconcileMessages,
  replaceOptimistic,
  type ShownMessage,
} from "../message-state";
import { unsentTexts } from "../unsent-texts";

interface Answer {
  sent?: TextingMessage;
  reply?: { messages?: TextingMessage[] } | null;
  reply_error?: { message: string };
}

interface Said {
  body: string;
  key: string;
}

/** Whoever shows the conversation now. */
interface TalkScreen {
  /** Whether the service knows a message again that is sent once more. */
  canRetry: boolean;
  changed(isNew: boolean): void;
  fail(failure: unknown): void;
}

/** The messages of one conversation, and the way of those that the service doesn't have yet. It outlasts the screen. */
export type Talk = ReturnType<typeof createTalk>;

export function createTalk(id: string) {
  const unsent = unsentTexts<ShownMessage>(`texting.${id}`);
  const inTurn = sendingLine(PATIENCE);
  let items: readonly ShownMessage[] = [];
  let screen: TalkScreen = { canRetry: false, changed() {}, fail() {} };
  /** Messages that wait for their turn, or for their answer. */
  let leaving = 0;
  /** One reply at a time is asked for: a burst of messages gets one. */
  let isAnswering = false;
  /** What has arrived and wants a reply. One that nobody has heard of is asked for once more. */
  let unanswered: (Said & { isAskedAgain?: boolean }) | null = null;

  /** Why nobody answers, until somebody does. */
  let silence = "";

  function hold(next: readonly ShownMessage[]): void {
    items = next;
    unsent.keep(items);
  }

  async function ask({ body, key }: Said, reply: boolean): Promise<Answer> {
    const answer = await callTexting<Answer>("send", { thread_id: id, text: body, idempotency_key: key, reply });
    if (reply) silence = answer.reply_error?.message ?? "";
    return answer;
  }

  /** Puts the answer in the place of what was sent. */
  function take({ key }: Said, { sent, reply }: Answer): void {
    if (!sent) throw new Error("Server has not confirmed the message. Please refresh before retrying.");
    const replies = reply?.messages ?? [];
    hold(reconcileMessages(replaceOptimistic(items, temporaryId(key), sent), replies));
    screen.changed(replies.length > 0);
  }

  function wantReply(said: Said): void {
    if (screen.canRetry && !isAnswering) unanswered = said;
  }

  /** The same key again writes nothing, but is answered. */
  async function askForReply(): Promise<void> {
    const said = unanswered;
    if (!said || isAnswering || leaving > 0) return;
    isAnswering = true;
    unanswered = null;
    try {
      take(said, await ask(said, true));
    } catch (failure) {
      if (isUnanswered(failure) && !said.isAskedAgain) unanswered = { ...said, isAskedAgain: true };
      else screen.fail(failure);
    }
    isAnswering = false;
  }

  async function deliver(said: Said): Promise<void> {
    const mark = (local_status: "sending" | "failed") => {
      hold(items.map((message) => (message.id === temporaryId(said.key) ? { ...message, local_status } : message)));
      screen.changed(false);
    };
    mark("sending");
    // A reply takes long. Where the service knows words again, they go first, and one reply is for all of them.
    const asksAtOnce = !screen.canRetry && !isAnswering;
    if (asksAtOnce) isAnswering = true;
    leaving += 1;
    try {
      take(said, await inTurn(() => ask(said, asksAtOnce)));
      wantReply(said);
    } catch (failure) {
      mark("failed");
      screen.fail(failure);
    }
    leaving -= 1;
    if (asksAtOnce) isAnswering = false;
    await askForReply();
  }

  /** What the service has. A message whose answer was lost may be among it, and still wants its reply then. */
  function learn(stored: readonly TextingMessage[]): void {
    const waiting = items.filter(isTemp);
    hold(reconcileAcknowledgements(items, stored));
    const known = new Set(items.map((message) => message.id));
    const found = waiting.findLast((message) => message.local_status === "failed" && !known.has(message.id));
    if (found?.local_request_id) wantReply({ body: found.body, key: found.local_request_id });
    void askForReply();
  }

  return {
    items: () => items,
    silence: () => silence,
    text: unsent.text,
    write: unsent.write,
    learn,
    async open(shown: TalkScreen, stored: readonly TextingMessage[]): Promise<void> {
      screen = shown;
      // What is on its way here is known better than it is kept.
      items = reconcileMessages(await unsent.takeUp(), items);
      learn(stored);
    },
    /** Settles once it has arrived or failed, and its reply too. */
    say(message: ShownMessage & { local_request_id: string }): Promise<void> {
      hold(reconcileMessages(items, [message]));
      return deliver({ body: message.body, key: message.local_request_id });
    },
    retry: deliver,
    discard: (message: ShownMessage) => hold(items.filter((each) => each !== message)),
  };
}

export const temporaryId = (key: string): string => `tmp-${key}`;
