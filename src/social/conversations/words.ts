import { counted } from "../../kit/counted";
import { folded } from "../../kit/fold";
import type { Conversation, ConversationParticipant, ProfileSummary } from "../records";
import { messagePreview } from "../safety";

/** What the screens of the conversations say of one. */

const firstWord = (name: string): string => name.split(" ")[0] ?? "";

const personIn = ({ participants }: Conversation, id: string): ProfileSummary | undefined =>
  participants.find(({ userId }) => userId === id)?.profile;

/** Whom the member talks to; nobody in a group. */
export const otherIn = ({ kind, participants }: Conversation, me: string): ConversationParticipant | undefined =>
  kind === "direct" ? participants.find(({ userId }) => userId !== me) : undefined;

/** Whose block keeps the member from writing there: in a group it is the owner's. */
export const answeringIn = (conversation: Conversation, me: string): ConversationParticipant | undefined =>
  otherIn(conversation, me) ?? conversation.participants.find(({ role }) => role === "owner");

/** The other member has answered a request, with no. */
export const isDeclined = (conversation: Conversation, me: string): boolean =>
  otherIn(conversation, me)?.state === "left";

/** How the other member is called, with the sign before it. */
export const handleIn = (conversation: Conversation, me: string): string =>
  `@${otherIn(conversation, me)?.profile.handle ?? "user"}`;

/** The last words, and whose they are. */
export function previewLine(conversation: Conversation, me: string): string {
  const { lastMessage, kind, state } = conversation;
  if (state === "request_outgoing" && !lastMessage)
    return isDeclined(conversation, me) ? "Request declined" : "Request sent";
  if (!lastMessage) return conversation.isLastKnown === false ? "" : "No messages yet";
  return speaker() + messagePreview(lastMessage);

  function speaker(): string {
    const id = lastMessage?.senderId ?? "";
    if (id === me) return "You: ";
    return kind === "group" ? `${firstWord(personIn(conversation, id)?.displayName ?? "Member")}: ` : "";
  }
}

/** Below the title: who is writing, else how many or who they are. */
export function subtitleOf(conversation: Conversation, me: string): string {
  const typing = conversation.typingUserIds
    .filter((id) => id !== me)
    .map((id) => firstWord(personIn(conversation, id)?.displayName ?? "Member"));
  if (typing.length > 0) return `${typing.join(", ")} ${typing.length === 1 ? "is" : "are"} typing…`;
  return conversation.kind === "group" ? counted(conversation.memberCount, "member") : handleIn(conversation, me);
}

/** The list as a search leaves it: by title, or by the name or handle of somebody who takes part. */
export function matching(conversations: readonly Conversation[], typed: string): Conversation[] {
  const query = folded(typed.trim());
  const handle = query.replace(/^@/, "");
  return conversations.filter(
    ({ title, participants }) =>
      folded(title).includes(query) ||
      participants.some(
        ({ profile }) => profile.handle.includes(handle) || folded(profile.displayName).includes(query),
      ),
  );
}
