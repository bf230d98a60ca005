/*
 * Shows one conversation, or the step that comes before it: an invitation to answer, or a wait for
 * the other person. Once the members have joined, it mounts surface and composer from the given
 * adapter and keeps the messages current. Notifications, a timer, sending and deleting all lead to
 * the same `refresh`, which never runs two reads at once. Whatever is mounted or started is handed
 * to `onLeave` for cleaning up. After waiting, the code asks `isShown`, because the member may
 * have moved to another screen.
 */
import { unsentText } from "../../backend/typed-text";
import { typedSince } from "../../kit/composer-draft";
import { newId } from "../../kit/ids";
import { type MemberRow, socialToRpBubbles, type ThreadRow } from "../../social/transport/messaging-api";
import { details } from "./details";
import { inbox } from "./inbox";
import { avatar, box, control, heading, iconControl, line, type Screen, type Stage, topBar } from "./stage";

/**
 * In milliseconds, so every 15 seconds. This catches messages whose notification didn't come.
 */
const RECHECK_INTERVAL = 15_000;

export const conversation =
  (id: string): Screen =>
  async (stage) => {
    const { api, me, place, isShown, open } = stage;
    const [thread, members] = await Promise.all([api.thread(id), api.members(id)]);
    if (!isShown()) return;
    const other = members.find(({ user_id }) => user_id !== me)?.profile;
    const title =
      thread.kind === "group" ? thread.title : other?.display_name || other?.handle || "Private conversation";
    const about = avatar(stage, thread.kind === "direct" && other ? other : { display_name: title });
    const more = [iconControl(stage, "members", "Conversation details", () => open(details(id)))];
    place.replaceChildren(topBar(stage, title, { back: inbox, about, more }));

    // Both are needed: an open invitation has no `joined_at`, and a declined one has
    // `declined_at`.
    const hasJoined = ({ joined_at, declined_at }: MemberRow) => joined_at !== null && declined_at === null;
    // The member's own invitation comes first. Waiting for the others applies to direct
    // conversations only; a group opens as soon as this member has joined.
    if (!members.some((each) => each.user_id === me && hasJoined(each))) {
      place.append(invitation(stage, id, title));
    } else if (thread.kind === "direct" && !members.every(hasJoined)) {
      place.append(
        box(
          "member-panel",
          heading("Waiting for acceptance"),
          line("Your message request is pending. You can start chatting when the other person accepts."),
          control(stage, "Check invitation", () => open(conversation(id))),
        ),
      );
    } else await showMessages(stage, thread, members, title);
  };

const invitation = (stage: Stage, id: string, title: string): HTMLElement =>
  box(
    "member-panel",
    heading("Chat invitation"),
    line(`Accept the invitation to join ${title}.`),
    control(
      stage,
      "Accept",
      async () => {
        // Has to finish first, because opening the conversation reads the members again and would
        // otherwise show the same invitation.
        await stage.api.accept(id);
        stage.open(conversation(id));
      },
      "primary",
    ),
    control(stage, "Decline", async () => {
      await stage.api.decline(id);
      stage.open(inbox);
    }),
  );

async function showMessages(stage: Stage, { id, kind }: ThreadRow, members: MemberRow[], title: string): Promise<void> {
  const { api, ui, me, place, isShown, onLeave, act } = stage;
  // The key contains the conversation's id, so each conversation keeps its own unsent text.
  const typed = await unsentText(`messages.${id}`);
  if (!isShown()) return;
  const surface = ui.mountRpChatSurface({
    root: place,
    mode: "real-user-messages",
    conversation: { id, kind, title },
  });
  // The adapter may come from a host, so its result is checked before anything relies on it.
  if (!surface?.messagesHost || !surface.composerHost || typeof surface.dispose !== "function") {
    throw new Error("mountRpChatSurface must provide messagesHost, composerHost and dispose");
  }
  onLeave(surface.dispose);
  const readBy = new Map(members.map(({ user_id, last_read_at }) => [user_id, last_read_at]));
  let isReading = false;
  let isOutdated = false;
  let clear: (() => void) | undefined;
  /**
   * A message whose answer was lost, with the id by which the service recognises it when it is sent again. If the
   * member types the same text again, they mean a new message.
   */
  let unconfirmed: { text: string; clientId: string } | undefined;
  // Wrapped in a function because `clear` is still unset here and changes with each drawing.
  onLeave(() => clear?.());

  async function refresh(): Promise<void> {
    // Set before the check, so that a call during a read isn't lost: it returns at once, and the
    // running loop reads again.
    isOutdated = true;
    if (isReading) return;
    isReading = true;
    try {
      // Messages that arrive during a read may be missing from its result.
      while (isOutdated) {
        isOutdated = false;
        const messages = await api.messages(id, { limit: 100 });
        // The set asks for a sender once, however many messages they wrote.
        const people = await api.profiles([...new Set(messages.map(({ sender_user_id }) => sender_user_id))]);
        if (!isShown()) return;
        clear = ui.renderRpBubbles({
          root: surface.messagesHost,
          messages: socialToRpBubbles(messages, me, people, readBy),
          onDelete: async (messageId) => {
            await api.deleteMessage(messageId);
            await refresh();
          },
        });
        // Messages in a hidden tab haven't been read.
        if (!isOutdated && !document.hidden) await api.markRead(id, messages.at(-1)?.created_at);
      }
    } finally {
      // Also reached after a failure or on leaving. Otherwise later calls would return without
      // reading.
      isReading = false;
    }
  }

  const composer = ui.mountRpComposer({
    root: surface.composerHost,
    placeholder: "Message…",
    draft: typed.read(),
    onDraft(text) {
      // `onSend` stores trimmed text, so added spaces at the ends still count as the same message.
      if (text.trim() !== unconfirmed?.text) unconfirmed = undefined;
      return typed.keep(text);
    },
    async onSend(given) {
      const text = given.trim();
      if (!text) return;
      // "Hello" sent again after a failure keeps its id. A different text gets a new one.
      if (unconfirmed?.text !== text) unconfirmed = { text, clientId: newId() };
      await api.send(id, text, unconfirmed.clientId);
      // Not reached if sending fails, which is what keeps the id for the retry.
      unconfirmed = undefined;
      // The composer, which would remove the sent text from the draft, may no longer be there.
      typed.keep(typedSince(typed.read(), given));
      // Not awaited, so the composer is done as soon as the message is sent.
      act(refresh);
    },
  });
  if (typeof composer?.dispose !== "function") throw new Error("mountRpComposer must return {dispose}");
  onLeave(composer.dispose);
  await refresh();
  if (!isShown()) return;
  const again = () => act(refresh);
  // Watching starts after the first read, and both callbacks simply read again.
  onLeave(api.watchMessages(id, again, again));
  const ticking = setInterval(again, RECHECK_INTERVAL);
  onLeave(() => clearInterval(ticking));
}
