/*
 * Builds the details screen of one conversation from its thread and member list, which are loaded
 * together. What the viewer may do follows from comparing `me` with `owner_user_id`, and that
 * decides which controls the helpers create. A rename, invitation, transfer, removal or block goes
 * to the api first and then opens a screen again, so the page shows newly loaded data and no row
 * is edited in place.
 */
import { withFieldsLocked } from "../../kit/busy";
import type { MemberRow, ThreadRow } from "../../social/transport/messaging-api";
import { conversation } from "./conversation";
import { inbox } from "./inbox";
import { peopleSearch, personLine } from "./people-search";
import { avatar, box, control, heading, line, type Screen, type Stage, textField, topBar } from "./stage";

/** The members of a conversation, and what the viewer may change about them. */
export const details =
  (id: string): Screen =>
  async (stage) => {
    const { api, ui, me, place, isShown, open } = stage;
    const [thread, members] = await Promise.all([api.thread(id), api.members(id)]);
    // The viewer may have opened another screen during the requests. `place` is shared by all
    // screens, so drawing now would overwrite the newer one.
    if (!isShown()) return;
    const isGroup = thread.kind === "group";
    const isOwner = isGroup && thread.owner_user_id === me;
    const again = () => open(details(id));

    let written = "";
    async function report(): Promise<void> {
      const reason = (await ui.askReportReason({ kind: "conversation", id, written }))?.trim();
      // A missing answer and one made only of spaces both end here, and nothing is sent.
      if (!reason) return;
      // Kept before the request goes out: if `reportThread` fails, the next press hands the same
      // text back to the dialog. Success clears it below.
      written = reason;
      await api.reportThread(id, reason);
      written = "";
      ui.notice("Report submitted for review.");
    }

    place.replaceChildren(
      topBar(stage, "Conversation details", { back: conversation(id) }),
      heading(isGroup ? thread.title : "People"),
      ...(isOwner ? renameControls(stage, thread, again) : []),
      box(
        "member-list",
        ...members
          .filter(({ declined_at }) => declined_at === null)
          .map((each) => memberRow(stage, thread, each, again)),
      ),
      ...(isOwner ? inviteControls(stage, thread, members, again) : []),
      control(stage, "Report conversation", report),
    );
  };

function renameControls(stage: Stage, { id, title }: ThreadRow, done: () => void): HTMLElement[] {
  const name = textField(stage, "Group name", title);
  const rename = async () => {
    await withFieldsLocked(stage.place, () => stage.api.rename(id, name.value));
    done();
  };
  return [name, control(stage, "Rename group", rename, "primary")];
}

function inviteControls(
  stage: Stage,
  { id }: ThreadRow,
  members: readonly MemberRow[],
  done: () => void,
): HTMLElement[] {
  // Built from the unfiltered list, so members with a `declined_at`, who have no row on the
  // screen, are not offered by the search either.
  const known = new Set(members.map(({ user_id }) => user_id));
  const { field, found } = peopleSearch(
    stage,
    "Search @username",
    ({ user_id }) => !known.has(user_id),
    (person) =>
      personLine(
        stage,
        person,
        `@${person.handle}`,
        control(stage, "Invite", async () => {
          await stage.api.invite(id, person.user_id);
          done();
        }),
      ),
  );
  return [heading("Invite a member"), field, found, line("Group owner must transfer ownership before leaving.")];
}

function memberRow(stage: Stage, thread: ThreadRow, member: MemberRow, again: () => void): HTMLElement {
  const { api, me, open, onProfile } = stage;
  const { id, kind, owner_user_id: owner } = thread;
  const { user_id: who, joined_at, profile } = member;
  const isMe = who === me;
  const isOwner = kind === "group" && owner === me;
  // `next` runs only after `work` has succeeded. A failure skips it and reaches the host through
  // `control`, with the screen left as it was.
  const then = (work: () => Promise<unknown>, next: () => void) => async () => {
    await work();
    next();
  };
  const toInbox = () => open(inbox);
  // With owner a and members b and c, a gets "Remove" on the rows of b and c, while b gets only
  // "Leave" on their own row. The owner's row never has this control.
  const mayRemove = kind === "group" && who !== owner && (isOwner || isMe);
  return box(
    "member-row",
    avatar(stage, profile ?? {}),
    box("member-words", profile?.display_name || profile?.handle || "Member"),
    control(stage, "Profile", () => onProfile(who)),
    isOwner &&
      !isMe &&
      joined_at !== null &&
      control(
        stage,
        "Transfer ownership",
        then(() => api.transferOwner(id, who), again),
      ),
    mayRemove &&
      control(
        stage,
        isMe ? "Leave" : "Remove",
        then(() => api.removeMember(id, who), isMe ? toInbox : again),
      ),
    kind === "direct" &&
      !isMe &&
      control(
        stage,
        "Block",
        then(() => api.block(who), toInbox),
      ),
  );
}
