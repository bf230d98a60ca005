/*
 * Shows the details of one conversation and wires the buttons for changing it. The view loads the
 * conversation once, and the markup and the press handlers share that one snapshot. What is
 * offered depends on whether it is a group, on the member's permissions and role, and on what the
 * data layer supports. A button's action name selects its handler in the onPress map. After a
 * change such as a rename, the handler calls hub.refresh() and leaves the drawn markup alone.
 */
import "./group-info.css";
import { elementOf, html, type Markup } from "../../kit/html";
import { partOf } from "../../kit/part-of";
import { PICTURE_KINDS } from "../../kit/picture-file";
import { pluralize } from "../../kit/pluralize";
import { socialLayer } from "../data";
import type { SocialView } from "../hub/view";
import { button, iconButton } from "../kit/controls";
import { personRow } from "../kit/people";
import { onPress, runPress } from "../kit/press";
import { prompt } from "../kit/sheet";
import { fill } from "../kit/states";
import { toast } from "../kit/toast";
import type { Conversation, ConversationParticipant, GroupRole } from "../records";
import {
  blockMember,
  hideConversation,
  leaveGroup,
  mayLeave,
  reportConversation,
  reportLabel,
  toggleMuted,
  unblockMember,
} from "./actions";
import { addPeople } from "./add-people";
import { otherIn } from "./conversation-text";
import { memberMenu } from "./member-menu";
import { conversationPicture } from "./picture";

/**
 * These phrases finish the sentence "You are …" in the head, so they carry their own article and
 * start in lower case.
 */
const ROLES: Record<GroupRole, string> = { owner: "the owner", admin: "the admin", member: "a member" };
/**
 * Ordinary members have no entry, so the lookup gives undefined for them and no chip is drawn.
 */
const TAGS: Partial<Record<GroupRole, string>> = { owner: "Owner", admin: "Admin" };

/** Who takes part in a conversation, and what can be changed about it. */
export const groupInfo: SocialView = async (place, { id = "" }, hub) => {
  const layer = socialLayer();
  const me = hub.session.userId;
  // If this rejects, the view ends before the title is set, the place is filled or a listener is
  // attached.
  const conversation = await layer.getConversation(id);
  const { kind, title, participants, permissions, myRole } = conversation;
  const reports = reportLabel(conversation);
  const isGroup = kind === "group";
  // There may be no other person, so the block and unblock buttons and their handlers check for
  // one first.
  const other = otherIn(conversation, me)?.profile;
  hub.setTitle(isGroup ? "Group information" : "Conversation information");

  // A participant whose state is none of the three named here appears in neither list. The count
  // in the head comes from memberCount and not from the length of this list.
  const active = participants.filter(({ state }) => state === "active");
  // People who were invited and people who asked to join share one section, and both can be
  // removed with the same button.
  const pending = participants.filter(({ state }) => state === "invited" || state === "requested");

  // Kept as an element because the picture handlers later look up the file input and the picture
  // button inside it.
  const screen = elementOf(html`<section class="group-info">
    ${headOf(conversation)}
    <section>
      <header>
        <h2>${isGroup ? "Members" : "People"}</h2>
        ${isGroup && permissions.addMembers && button("Add people", { icon: "plus_add", action: "add" })}
      </header>
      ${active.map((each) => personRow(each.profile, { trailing: memberTags(each, me, isGroup) }))}
    </section>
    ${
      isGroup &&
      pending.length > 0 &&
      html`<section>
        <h2>Pending invitations</h2>
        ${pending.map(({ userId, profile }) =>
          personRow(profile, {
            trailing: permissions.manageInvites
              ? button("Cancel invite", { action: "cancel-invite", value: userId })
              : html`<span class="chip">Invited</span>`,
          }),
        )}
      </section>`
    }
    <section class="group-info-end">
      ${
        isGroup
          ? mayLeave(conversation) && button("Leave group", { look: "danger", action: "leave" })
          : other &&
            (
              conversation.blocked
                ? button(`Unblock @${other.handle}`, { action: "unblock" })
                : button(`Block @${other.handle}`, { look: "danger", action: "block" })
            )
      }
      ${reports && button(reports, { action: "report" })}
      ${!isGroup && layer.supports("hideConversation") && button("Hide conversation", { action: "hide" })}
    </section>
    ${
      isGroup &&
      html`<p class="social-note">
        Only the group owner${layer.supports("setMemberRole", "admin") && " and admins"} can change members, roles and
        group details.${myRole === "owner" && " To leave the group, make another member the owner first."}
      </p>`
    }
  </section>`);
  fill(place, screen);

  onPress(
    place,
    {
      // The prompt receives the save function, so the request is sent from within the prompt. A
      // falsy result ends the handler without a toast or a refresh. The limit of 80 matches the
      // name field used when a group is made.
      async rename() {
        const save = (name: string) => layer.renameGroup(id, name);
        if (!(await prompt({ title: "Rename group", label: "Group name", value: title, max: 80, save }))) return;
        toast("Group renamed.");
        await hub.refresh();
      },
      // The visible button stands in for the hidden file input. Both are drawn under the same
      // conditions, so the input exists whenever this can be pressed. The chosen file arrives
      // through the change listener below.
      picture: () => partOf(screen, '[type="file"]').click(),
      async mute() {
        await toggleMuted(conversation);
        await hub.refresh();
      },
      add: async () => (await addPeople(conversation, me)) && hub.refresh(),
      // The button carries the user id in its value. The participant is looked up in the snapshot,
      // because the menu also needs the role and the profile.
      member({ dataset }) {
        const member = active.find(({ userId }) => userId === dataset.value);
        if (member) memberMenu(conversation, member, hub);
      },
      // An invited person is already a participant, so an invitation is withdrawn by removing that
      // participant.
      async "cancel-invite"({ dataset }) {
        await layer.removeMember(id, dataset.value ?? "");
        toast("Invitation cancelled.");
        await hub.refresh();
      },
      leave: () => leaveGroup(conversation, hub.nav),
      report: () => reportConversation(conversation),
      unblock: async () => {
        if (other) await unblockMember(other);
        await hub.refresh();
      },
      // The refresh runs only if there is another person and blockMember gives a truthy result.
      block: async () =>
        other && (await blockMember(other, "They won’t be able to message or follow you.")) && hub.refresh(),
      // There is nothing left to refresh here, so the member is taken to the messages, which
      // replace this screen in the navigation.
      async hide() {
        await hideConversation(conversation);
        hub.nav.go("messages", {}, { replace: true });
      },
    },
    ["cancel-invite"],
  );
  // Change events bubble, so one listener on the place is enough. An input without files, or a
  // file dialog that ends with no selection, gives undefined and is ignored.
  place.addEventListener("change", ({ target }) => {
    const file = target instanceof HTMLInputElement ? target.files?.[0] : undefined;
    // The press on "Change picture" ended as soon as the file dialog was requested. The upload is
    // therefore run as a press of its own on that same button.
    if (file) void runPress(partOf(screen, '[data-action="picture"]'), () => changePicture(file));
  });
  return undefined;

  // This can stand after the return because function declarations are hoisted. The toast and the
  // refresh wait until the service has accepted the picture.
  async function changePicture(file: File): Promise<void> {
    await layer.setGroupAvatar(id, URL.createObjectURL(file));
    toast("Group picture updated.");
    await hub.refresh();
  }
};

function headOf(conversation: Conversation): Markup {
  const { kind, title, memberCount, myRole, muted, permissions } = conversation;
  const isGroup = kind === "group";
  // With a memberCount of 3 and the role "admin" this reads "3 members · You are the admin".
  // Without a role, only the count remains.
  const about = isGroup
    ? `${pluralize(memberCount, "member")}${myRole ? ` · You are ${ROLES[myRole]}` : ""}`
    : "Private conversation";
  return html`<header class="group-info-head">
    ${conversationPicture(conversation, "xl")}
    <h2>${title}</h2>
    <p>${about}</p>
    <div>
      ${isGroup && permissions.rename && button("Rename", { icon: "edit", action: "rename" })}
      ${
        isGroup &&
        permissions.changeAvatar &&
        html`
          ${button("Change picture", { icon: "change_artwork", action: "picture" })}
          <input type="file" accept="${PICTURE_KINDS.join()}" aria-label="Choose group picture" hidden>
        `
      }
      ${socialLayer().supports("setMuted") && button(muted ? "Unmute" : "Mute", { action: "mute" })}
    </div>
  </header>`;
}

/**
 * The member's own row gets a "You" chip in place of the menu button, so nobody opens a menu on
 * themselves. An owner looking at their own group sees "Owner" and "You" on their row, and "Admin"
 * plus the menu button on an admin's row. Role chips are left out of private conversations.
 */
const memberTags = ({ userId, role, profile }: ConversationParticipant, me: string, isGroup: boolean): Markup =>
  html`${isGroup && TAGS[role] && html`<span class="chip">${TAGS[role]}</span>`}${
    userId === me
      ? html`<span class="chip">You</span>`
      : iconButton("three_dots_menu", `Options for ${profile.displayName}`, { action: "member", value: userId })
  }`;
