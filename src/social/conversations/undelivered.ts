import { socialLayer } from "../data";
import type { Conversation, Message } from "../records";
import { unsentTalks } from "./thread/outboxes";
import { NOTHING, type Unsent, type UnsentMessage, without } from "./thread/unsent";

/** What the member has written and hasn't arrived, for the list of their conversations. */
export function undeliveredWords(me: string) {
  let unsent: ReadonlyMap<string, Unsent> = new Map();
  /** Messages that the service is known to have, by the names that their devices gave them. */
  const arrived = new Set<Message["clientId"]>();

  const lastIn = (id: string): UnsentMessage | undefined => without(unsent.get(id) ?? NOTHING, arrived).messages.at(-1);

  function compare(messages: readonly (Message | null)[]): void {
    for (const message of messages) if (message) arrived.add(message.clientId);
  }

  return {
    /** What they have said last in a conversation, if it hasn't arrived there. */
    lastIn,
    /** The conversations that have some. */
    ids: () => [...unsent.keys()],
    async read(): Promise<void> {
      unsent = await unsentTalks(me);
    },
    /** These the service has. */
    compare,
    /** Of a message that seems undelivered the answer alone may be lost, and others may have spoken since. */
    async findArrived(conversations: readonly Conversation[]): Promise<void> {
      const unclear = conversations.filter(({ id }) => lastIn(id));
      const layer = socialLayer();
      const pages = await Promise.all(unclear.map(({ id }) => layer.listMessages(id).catch(() => null)));
      compare(pages.flatMap((page) => page?.items ?? []));
    },
  };
}
