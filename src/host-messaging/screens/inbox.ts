/*
 * Shows the list of conversations and keeps it current by opening itself again. A change reported
 * by `watchInbox` and a timer both lead to the same reopening. Leaving the screen ends both, and
 * the next run sets up its own, so watchers and timers don't pile up.
 */
import { elementOf, html } from "../../kit/html";
import { timeFormatter } from "../../kit/local-time";
import type { InboxThread } from "../../social/transport/messaging-api";
import { conversation } from "./conversation";
import { newGroup, newMessage } from "./new-conversation";
import { avatar, box, heading, iconControl, line, type Stage, topBar } from "./stage";

const RECHECK_INTERVAL = 30_000;
const clockOf = timeFormatter({ hour: "numeric", minute: "2-digit" });

export async function inbox(stage: Stage): Promise<void> {
  const { api, place, isShown, onLeave, act, open } = stage;
  const threads = await api.inbox();
  if (!isShown()) return;
  const tools = [
    iconControl(stage, "new-message", "New private message", () => open(newMessage)),
    iconControl(stage, "new-group", "Create a group", () => open(newGroup)),
  ];
  const nothing = [heading("Your inbox is empty"), line("Start a private chat or create a group.")];
  place.replaceChildren(
    topBar(stage, "Messages", { more: tools }),
    threads.length > 0
      ? box("member-list", ...threads.map((each) => row(stage, each)))
      : box("member-panel", ...nothing),
  );
  // `act` starts its work a little later, so `isShown` is asked inside it. Otherwise a late signal
  // could pull the viewer back from a screen opened in between.
  const again = () => act(() => isShown() && open(inbox));
  onLeave(api.watchInbox(again));
  const ticking = setInterval(again, RECHECK_INTERVAL);
  onLeave(() => clearInterval(ticking));
}

function row(stage: Stage, thread: InboxThread): HTMLElement {
  const { id, kind, title, displayName, participants, other, hasUnread, pending, latest, updated_at } = thread;
  // `other` may match no participant. The avatar then gets an empty subject.
  const user = participants.find(({ user_id }) => user_id === other)?.profile;
  // A pending invitation hides the latest message. "Start chatting" appears only where there is no
  // message body.
  const preview = pending ? "Invitation pending" : (latest?.body ?? "Start chatting");
  const made = elementOf(
    html`<button type="button" class="member-row">
      <span class="member-words"><strong>${displayName}${hasUnread && " ●"}</strong><small>${preview}</small></span>
      <time>${clockOf(Date.parse(latest?.created_at ?? updated_at))}</time>
    </button>`,
  );
  made.prepend(avatar(stage, kind === "group" ? { display_name: title } : (user ?? {})));
  made.addEventListener("click", () => stage.open(conversation(id)));
  return made;
}
