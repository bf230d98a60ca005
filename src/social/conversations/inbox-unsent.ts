import { socialLayer } from "../data";
import type { Conversation, Message } from "../records";
import { unsentByConversation } from "./thread/outboxes";
import { NOTHING, type Unsent, type UnsentMessage, without } from "./thread/unsent";

/** The member's unsent text, for the list of their conversations. */
export function inboxUnsent(me: string) {
  let unsent: ReadonlyMap<string, Unsent> = new Map();
  /** The client ids of messages that the service is known to have. */
  const arrived = new Set<Message["clientId"]>();

  const lastIn = (id: string): UnsentMessage | undefined => without(unsent.get(id) ?? NOTHING, arrived).messages.at(-1);

  function noteArrived(messages: readonly (Message | null)[]): void {
    for (const message of messages) if (message) arrived.add(message.clientId);
  }

  return {
    /** The member's last undelivered message in a conversation. */
    lastIn,
    /** The ids of the conversations with unsent text. */
    ids: () => [...unsent.keys()],
    async read(): Promise<void> {
      unsent = await unsentByConversation(me);
    },
    /** Notes messages that came from the service, which have therefore arrived. */
    noteArrived,
    /**
     * Looks for messages that seem undelivered in their conversations. Perhaps only the answer was lost, and others
     * have written since.
     */
    async findArrived(conversations: readonly Conversation[]): Promise<void> {
      const unclear = conversations.filter(({ id }) => lastIn(id));
      const layer = socialLayer();
      const pages = await Promise.all(unclear.map(({ id }) => layer.listMessages(id).catch(() => null)));
      noteArrived(pages.flatMap((page) => page?.items ?? []));
    },
  };
}
