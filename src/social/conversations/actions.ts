import { apart } from "../../kit/direction";
import { socialLayer } from "../data";
import type { HubNavigation } from "../hub/view";
import { report } from "../kit/report";
import { confirm } from "../kit/sheet";
import { toast } from "../kit/toast";
import type { Conversation, ProfileSummary } from "../records";

/** What can be done about a conversation from more than one screen. */

/** Answers whether the member is blocked now; `meaning` says what that keeps them from. */
export async function blockMember({ id, handle }: ProfileSummary, meaning: string): Promise<boolean> {
  const question = { title: `Block @${handle}?`, body: meaning, confirmLabel: "Block", danger: true };
  if (!(await confirm(question))) return false;
  await socialLayer().block(id);
  toast("Blocked.");
  return true;
}

export async function unblockMember({ id }: ProfileSummary): Promise<void> {
  await socialLayer().unblock(id);
  toast("Unblocked.");
}

/** Answers whether it is muted now. */
export async function toggleMuted({ id, muted }: Conversation): Promise<boolean> {
  await socialLayer().setMuted(id, !muted);
  toast(muted ? "Unmuted." : "Muted.");
  return !muted;
}

/** The other member of a direct conversation, or the whole group. */
export const reportConversation = ({ id }: Conversation, other?: ProfileSummary): Promise<boolean> =>
  other ? report("user", other.id, "user") : report("group", id, "group");

export async function leaveGroup({ id, title }: Conversation, nav: HubNavigation): Promise<void> {
  const isSure = await confirm({
    title: `Leave ${apart(title)}?`,
    body: "You’ll stop receiving messages from this group.",
    confirmLabel: "Leave group",
    danger: true,
  });
  if (!isSure) return;
  await socialLayer().leaveGroup(id);
  toast(`You left ${apart(title)}.`);
  nav.go("messages", {}, { replace: true });
}
