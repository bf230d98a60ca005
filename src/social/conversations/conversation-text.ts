import { foldText } from "../../kit/fold";
import { pluralize } from "../../kit/pluralize";
import type { Conversation, ConversationParticipant, ProfileSummary } from "../records";
import { messagePreview } from "../safety";

/** How the screens describe a conversation. */

const firstWord = (name: string): string => name.split(" ")[0] ?? "";

const personIn = ({ participants }: Conversation, id: string): ProfileSummary | undefined =>
  participants.find(({ userId }) => userId === id)?.profile;

/** The other member of a direct conversation; undefined in a group. */
export const otherIn = ({ kind, participants }: Conversation, me: string): ConversationParticipant | undefined =>
  kind === "direct" ? participants.find(({ userId }) => userId !== me) : undefined;

/** Whom the member must not have blocked to be able to write: the other member, or the owner of a group. */
export const otherOrOwnerIn = (conversation: Conversation, me: string): ConversationParticipant | undefined =>
  otherIn(conversation, me) ?? conversation.participants.find(({ role }) => role === "owner");

/** Whether the other member has declined the request. */
export const isDeclined = (conversation: Conversation, me: string): boolean =>
  otherIn(conversation, me)?.state === "left";

/** The other member's handle, with its @. */
export const handleIn = (conversation: Conversation, me: string): string =>
  `@${otherIn(conversation, me)?.profile.handle ?? "user"}`;

/** The last message, and who wrote it. */
export function previewLine(conversation: Conversation, me: string): string {
  const { lastMessage, kind, state } = conversation;
  if (state === "request_outgoing" && !lastMessage)
    return isDeclined(conversation, me) ? "Request declined" : "Request sent";
  if (!lastMessage) return conversation.isLastMessageKnown === false ? "" : "No messages yet";
  return speaker() + messagePreview(lastMessage);

  function speaker(): string {
    const id = lastMessage?.senderId ?? "";
    if (id === me) return "You: ";
    return kind === "group" ? `${firstWord(personIn(conversation, id)?.displayName ?? "Member")}: ` : "";
  }
}

/** For the line below the title: who is typing, or else the number of members or the other member's handle. */
export function subtitleOf(conversation: Conversation, me: string): string {
  const typing = conversation.typingUserIds
    .filter((id) => id !== me)
    .map((id) => firstWord(personIn(conversation, id)?.displayName ?? "Member"));
  if (typing.length > 0) return `${typing.join(", ")} ${typing.length === 1 ? "is" : "are"} typing…`;
  return conversation.kind === "group" ? pluralize(conversation.memberCount, "member") : handleIn(conversation, me);
}

/** Searches the titles of conversations, and the names and handles of their members. */
export function searchConversations(conversations: readonly Conversation[], typed: string): Conversation[] {
  const query = foldText(typed.trim());
  const handle = query.replace(/^@/, "");
  return conversations.filter(
    ({ title, participants }) =>
      foldText(title).includes(query) ||
      participants.some(
        ({ profile }) => profile.handle.includes(handle) || foldText(profile.displayName).includes(query),
      ),
  );
}
