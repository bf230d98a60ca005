import { isolateBidi } from "../../kit/bidi";
import { socialLayer } from "../data";
import type { HubNavigation } from "../hub/view";
import { report } from "../kit/report";
import { confirm } from "../kit/sheet";
import { toast } from "../kit/toast";
import type { Conversation, ProfileSummary } from "../records";

/** Actions on a conversation that several screens offer. */

/** `meaning` tells the member what a block prevents. Returns whether they confirmed it. */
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

/** Returns whether the conversation is muted now. */
export async function toggleMuted({ id, muted }: Conversation): Promise<boolean> {
  await socialLayer().setMuted(id, !muted);
  toast(muted ? "Unmuted." : "Muted.");
  return !muted;
}

export async function hideConversation({ id }: Conversation): Promise<void> {
  await socialLayer().hideConversation(id);
  toast("Conversation hidden.");
}

/** The label of the control that reports the conversation, or null where the service takes no such reports. */
export function reportLabel({ kind }: Conversation): string | null {
  const what = kind === "group" ? "group" : "conversation";
  return socialLayer().supports("report", what) ? `Report ${what}` : null;
}

export const reportConversation = ({ id, kind }: Conversation): Promise<boolean> =>
  kind === "group" ? report("group", id, "group") : report("conversation", id, "conversation");

/** An owner has to make somebody else the owner first. A member who is only invited has no role yet. */
export const mayLeave = ({ kind, myRole }: Conversation): boolean =>
  kind === "group" && myRole !== null && myRole !== "owner";

export async function leaveGroup({ id, title }: Conversation, nav: HubNavigation): Promise<void> {
  const isSure = await confirm({
    title: `Leave ${isolateBidi(title)}?`,
    body: "You’ll stop receiving messages from this group.",
    confirmLabel: "Leave group",
    danger: true,
  });
  if (!isSure) return;
  await socialLayer().leaveGroup(id);
  toast(`You left ${isolateBidi(title)}.`);
  nav.go("messages", {}, { replace: true });
}
