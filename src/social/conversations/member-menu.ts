/*
 * Opens the menu for one participant and carries out what is chosen there. The entries depend on
 * both people's roles, on the permissions and on what the data layer supports. Changes to the
 * group are sent first, and the hub is refreshed once they succeed.
 */
import { isolateBidi } from "../../kit/bidi";
import { socialLayer } from "../data";
import type { HubContext } from "../hub/view";
import { report } from "../kit/report";
import { confirm, menu } from "../kit/sheet";
import { toast } from "../kit/toast";
import type { Conversation, ConversationParticipant, GroupRole } from "../records";

/** The menu of one person in a conversation. */
export function memberMenu(conversation: Conversation, member: ConversationParticipant, hub: HubContext): void {
  const layer = socialLayer();
  const { id, kind, myRole, permissions } = conversation;
  const { userId, role, profile } = member;
  // Isolated so that a name written in the other direction can't reorder the sentence around it.
  const name = isolateBidi(profile.displayName);
  const isGroup = kind === "group";
  // Role changes are for the owner alone, and never for the owner's own entry.
  const leads = isGroup && myRole === "owner" && role !== "owner";
  const hasAdmins = layer.supports("setMemberRole", "admin");

  // Returns a function, so building the menu sends nothing. transfer() calls the result
  // immediately, hence its second pair of parentheses.
  const giveRole =
    (given: GroupRole, doneText = "") =>
    async () => {
      await layer.setMemberRole(id, userId, given);
      if (doneText) toast(doneText);
      await hub.refresh();
    };

  async function transfer(): Promise<void> {
    // Tells the current owner which role they will have afterwards, which depends on whether
    // admins are supported.
    const body = hasAdmins ? "You’ll become an admin." : "You’ll stay in the group as a member.";
    const question = { title: `Make ${name} the owner?`, body, confirmLabel: "Transfer" };
    if (await confirm(question)) await giveRole("owner")();
  }

  async function remove(): Promise<void> {
    const isSure = await confirm({
      title: `Remove ${name}?`,
      body: "They’ll no longer see new messages.",
      confirmLabel: "Remove",
      danger: true,
    });
    if (!isSure) return;
    await layer.removeMember(id, userId);
    toast("Removed.");
    await hub.refresh();
  }

  // Conditions that don't hold leave a falsy value in the list instead of an entry. In a private
  // conversation only the profile entry remains.
  void menu(profile.displayName, [
    { label: "View profile", run: () => hub.nav.go("profile", { user: userId }) },
    leads &&
      hasAdmins &&
      (role === "admin"
        ? { label: "Remove admin role", run: giveRole("member") }
        : { label: "Make admin", run: giveRole("admin", `${name} is now an admin.`) }),
    leads && { label: "Transfer ownership", run: transfer },
    isGroup &&
      permissions.removeMembers &&
      role !== "owner" && { label: "Remove from group", danger: true, run: remove },
    isGroup &&
      layer.supports("report", "user") && {
        label: `Report ${name}`,
        danger: true,
        run: () => report("user", userId, "participant"),
      },
  ]);
}
