import { type ConversationRef, type SocialOperations, socialLayer } from "../data";

type NewGroup = Parameters<SocialOperations["createGroup"]>[0];

/** For use after a failed attempt. If only the answer was lost, the group exists already and isn't made again. */
export const retryCreateGroup = async (group: NewGroup, me: string): Promise<ConversationRef> =>
  (await findExistingGroup(group, me)) ?? socialLayer().createGroup(group);

async function findExistingGroup({ title, memberIds }: NewGroup, me: string): Promise<ConversationRef | undefined> {
  const { items } = await socialLayer().listConversations({ folder: "inbox" });
  const wanted = new Set([me, ...memberIds]);
  const same = items.find(
    (each) =>
      each.kind === "group" &&
      each.title === title &&
      !each.lastMessage &&
      each.participants.length === wanted.size &&
      each.participants.every(({ userId }) => wanted.has(userId)),
  );
  return same && { conversationId: same.id };
}
