/*
 * Runs the screen of one conversation, from the first reading of its messages to sending and
 * retrying. `refresh` fetches messages at a fixed interval and after sending, and a timer set in
 * `drawn` brings up replies whose time has come. Both use `show` to ask for a drawing. `draw`
 * measures the reading position before the markup changes, and `drawn` restores it afterwards. The
 * messages and the text being written are held by `threadMessages`.
 */
import { icon } from "../../../chat-ui/ui-components";
import { backArrow } from "../../../kit/control-art";
import { isEnterToSend } from "../../../kit/enter-key";
import { attributes, html } from "../../../kit/html";
import { pluralize } from "../../../kit/pluralize";
import { callTexting, isMock, newMessageKey } from "../../client";
import type { TextingEvent, TextingMessage } from "../../core/records";
import { deliveredByBackend, isTemp, participantTyping, type ShownMessage, typingLabel } from "../../message-state";
import { idPath, PAPER_PLANE } from "../controls";
import { pageState } from "../page-state";
import { readingPlace } from "../reading-place";
import { knownScenario, readScenario, scenarioIdFor } from "../scenarios";
import { serviceNow } from "../service-time";
import type { OpenScreen } from "../shell";
import { createThreadMessages, temporaryId } from "../thread-messages";
import { storyTime } from "../times";
import { toast } from "../toast";
import { bubbles, type CastMember, keyOf } from "./bubbles";
import { avatars } from "./inbox";

interface Messages {
  thread: { id: string; kind: string; title: string | null; members: CastMember[]; idempotent_send?: boolean };
  items: TextingMessage[];
  events?: TextingEvent[];
  capabilities?: { idempotent_send?: boolean };
}

/**
 * With 80 messages, the next reading starts at the creation time of the one at index 30. With
 * fewer than 50 there is no such message, so no start time is sent.
 */
const RECENT_MESSAGES = 50;

export const conversation: OpenScreen = async (texting, [id = ""]) => {
  // A known scenario is read at the same time as the messages. Otherwise its id comes from the
  // first message, or, in an empty conversation, from a search through the scenarios.
  const known = knownScenario(id);
  const [first, early] = await Promise.all([
    callTexting<Messages>("get_messages", { thread_id: id }),
    known ? readScenario(known) : null,
  ]);
  // Each message names its scenario.
  const scenarioId = known ?? (first.items[0]?.scenario_id || (await scenarioIdFor(id)));
  // A scenario that has already been requested isn't read twice. If the presence is already in
  // this scenario, entering again only changes the conversation that its heartbeats name.
  const [{ scenario }] = await Promise.all([early ?? readScenario(scenarioId), texting.presence.enter(scenarioId, id)]);
  const { thread } = first;
  const isGroup = thread.kind === "group";
  const name = (isGroup ? thread.title : thread.members[0]?.name) ?? "Chat";
  const zone = scenario.story_time_zone || "UTC";
  // The ability may be stated in three places, and one of them is enough. Only the value true
  // counts, so a missing statement means no.
  const isIdempotent = [first.capabilities, thread, texting.access.capabilities].some(
    (each) => each?.idempotent_send === true,
  );
  const canRetry = isIdempotent || isMock();
  const threadMessages = pageState(`thread:${id}`, () => createThreadMessages(id));
  let events = first.events ?? [];
  let isReading = false;
  let lastRead = "";
  // `toEnd` holds for one drawing: `show` sets it and `draw` clears it. `due` is the timer for the
  // next change that comes with time alone.
  const reading = texting.keep(() => ({
    place: readingPlace(id, texting.draw),
    missed: 0,
    toEnd: false,
    due: undefined as ReturnType<typeof setTimeout> | undefined,
  }));
  // A stored reply can have a delivery time that is still to come. It stays in the list, but
  // `draw` leaves it out until then.
  const isDue = (message: ShownMessage) => deliveredByBackend(message, serviceNow());

  /** Draws the messages. A member who reads further up stays there and sees how many new messages there are. */
  function show({ isNew = false, toEnd = false } = {}): void {
    if (!texting.isHere()) return;
    reading.toEnd = toEnd;
    // At the end nothing can be missed, so the count returns to 0. Further up, a drawing without
    // new messages leaves it as it was.
    reading.missed = toEnd || reading.place.isEnd() ? 0 : reading.missed + Number(isNew);
    texting.draw();
  }
  await threadMessages.open({ canRetry, changed: (isNew) => show({ isNew }), fail: texting.fail }, first.items);

  /**
   * The time from which messages are read again: only the last ones can still change. While some are unsent, all are
   * read, because the service may have received them long ago.
   */
  const after = () =>
    threadMessages.items().some(isTemp) ? undefined : threadMessages.items().at(-RECENT_MESSAGES)?.created_at;

  // Only one reading runs at a time, and a call during it returns at once without waiting for its
  // result. A quiet failure is thrown on to the caller, any other is shown to the member.
  async function refresh(isQuiet = true): Promise<void> {
    if (isReading || !texting.isHere() || document.visibilityState === "hidden") return;
    isReading = true;
    try {
      const answer = await callTexting<Messages>("get_messages", { thread_id: id, ...(after() && { after: after() }) });
      // The ids have to be collected before the answer is added, or no message in it would look
      // new.
      const known = new Set(threadMessages.items().map((message) => message.id));
      threadMessages.addStored(answer.items);
      // Nothing has changed, so nothing is drawn.
      const read = JSON.stringify([answer.items, answer.events]);
      if (read === lastRead) return;
      lastRead = read;
      // An answer without events leaves the earlier ones in place.
      if (answer.events) events = answer.events;
      // A reply that isn't due yet doesn't count as new here. The timer in `drawn` announces it
      // when its time comes.
      show({ isNew: answer.items.some((message) => !known.has(message.id) && isDue(message)) });
    } catch (failure) {
      if (isQuiet) throw failure;
      texting.fail(failure);
    } finally {
      isReading = false;
    }
  }

  const lookAgain = () => void refresh().catch(() => {});

  function send(): void {
    const body = threadMessages.text().trim();
    if (!body) return;
    // One key identifies the message from now on. `keyOf` prefers it to the id, so the bubble
    // keeps its key when the id changes, and `retry` sends the same key again.
    const key = newMessageKey();
    threadMessages.write("");
    // Drawing doesn't change a field that the member has typed in, so it has to be emptied here.
    const field = document.querySelector<HTMLTextAreaElement>(".tx-composer textarea");
    if (field) field.value = "";
    const message = {
      id: temporaryId(key),
      thread_id: id,
      scenario_id: scenarioId,
      local_request_id: key,
      sender_kind: "persona" as const,
      body,
      created_at: new Date(serviceNow()).toISOString(),
      story_at: scenario.story_clock,
      seq: 0,
    };
    // The drawing doesn't wait for the service. The conversation is read again once sending has
    // ended.
    void threadMessages.send(message).then(lookAgain);
    show({ toEnd: true });
  }

  // Without a service that recognises repeated messages, sending again could create a second one,
  // so the conversation is only read again to see whether the first arrived. A message without its
  // key can't be recognised either and isn't sent.
  async function retry(failed: ShownMessage): Promise<void> {
    if (!canRetry) {
      await refresh(false);
      toast("Delivery checked. Safe retry requires backend idempotent sends.", "error");
    } else if (!failed.local_request_id) {
      toast("Refresh this chat before retrying to avoid duplicates.", "error");
    } else {
      await threadMessages.retry({ body: failed.body, key: failed.local_request_id });
      lookAgain();
    }
  }

  return {
    every: [6000, () => refresh()],
    draw() {
      // Earlier messages are added when the member scrolls up. Screen readers must not announce them as new.
      const isEnd = reading.toEnd || reading.place.isEnd();
      // This measures the list that is still on the page, so it has to come before the new markup.
      // `messagesToDraw` needs the message found here, to draw enough messages to include it.
      reading.place.beforeDraw(reading.toEnd);
      // If this stayed true, each later drawing would pull a member who has scrolled up back to
      // the end.
      reading.toEnd = false;
      const shown = reading.place.messagesToDraw(threadMessages.items().filter(isDue), keyOf);
      const typing = typingLabel(participantTyping(events, thread.members, serviceNow()));
      const { missed } = reading;
      const usualStatus = isGroup ? `${thread.members.map((member) => member.name).join(", ")} + you` : "Online";
      return html`
        <header class="tx-chat-head">
          <button type="button" class="btn icon-button" data-go="${idPath("s", scenarioId)}" data-testid="chat-back"
            aria-label="Back to inbox">${backArrow()}</button>
          ${avatars(isGroup ? thread.members : thread.members.slice(0, 1))}
          <div>
            <h1 tabindex="-1" data-testid="chat-name">${name}</h1>
            <small class="tx-around" data-testid="chat-status">${typing || usualStatus}</small>
          </div>
          <button type="button" class="btn icon-button" data-go="${idPath("t", id, "info")}" data-testid="chat-info"
            aria-label="Conversation info">${icon("dots")}</button>
        </header>
        <button type="button" class="tx-strip" data-go="${idPath("s", scenarioId, "settings")}"
          data-testid="conversation-story-clock">Story time: ${storyTime(scenario)}  ·  Skip ›</button>
        <div class="tx-messages" data-key="${id}" role="log" aria-live="${isEnd ? "polite" : "off"}" tabindex="0"
            aria-label="Messages" data-testid="message-list">
          ${bubbles(shown, { members: thread.members, isGroup, events, zone, canRetry })}
          ${
            shown.length === 0 &&
            html`<p class="muted">${isGroup ? "Say something to the group." : "Say hi to start the conversation."}</p>`
          }
          <p class="tx-typing" data-testid="typing-indicator" ${typing ? "" : "hidden"}>
            ${typing}
            <span aria-hidden="true"><i></i><i></i><i></i></span>
          </p>
        </div>
        ${
          missed > 0 &&
          html`<button type="button" class="btn tx-missed" data-act="end" data-testid="new-message-indicator">
            ${pluralize(missed, "new message")} ↓
          </button>`
        }
        ${threadMessages.noReplyReason() && html`<p class="tx-silence" role="status" data-testid="no-reply">${threadMessages.noReplyReason()}</p>`}
        <form class="tx-composer" data-testid="composer">
          <textarea name="message" rows="1" data-draft maxlength="2000" aria-label="Message"
            data-testid="message-input" ${attributes({
              placeholder: isGroup ? `Message ${thread.title}…` : "Type a message…",
            })}>${threadMessages.text()}</textarea>
          <button type="submit" class="btn primary icon-button" data-testid="send-button" aria-label="Send">
            ${PAPER_PLANE}
          </button>
        </form>
      `;
    },
    drawn() {
      // The new list exists only now, so only now can its scroll position be corrected.
      reading.place.afterDraw();
      // Draws again when the next stored reply is due, or when the next character should no longer be shown as typing.
      clearTimeout(reading.due);
      const now = serviceNow();
      // Finds the earliest future time in each list. With now at 1000 and times of 900, 1500 and
      // 4000, that is 1500. Missing or unreadable times fail the comparison and drop out, and an
      // empty list gives Infinity, for which no timer is set.
      const [nextText, nextEnd] = [
        threadMessages
          .items()
          .filter((message) => !isDue(message))
          .map(({ delivered_at }) => delivered_at),
        events.map(({ expires_at }) => expires_at),
      ].map((times) => Math.min(...times.map((at) => Date.parse(at ?? "")).filter((at) => at > now)));
      const next = Math.min(nextText ?? Infinity, nextEnd ?? Infinity);
      if (!Number.isFinite(next)) return;
      // Waits at least 50 ms, so a time that is 3 ms away can't cause drawings in quick
      // succession. The drawing that follows sets the timer for the next time.
      reading.due = setTimeout(
        () => {
          // If a reply is due at the same moment as an event ends, it counts as a new message.
          const isNew = next === nextText;
          show({ isNew });
          // Asking the service again marks the message as read there.
          if (isNew) lookAgain();
        },
        Math.max(50, next - now),
      );
    },
    pressed(act, { name: message }) {
      if (act === "end") return show({ toEnd: true });
      // The message may have changed or gone since its button was drawn. Unless it is still there
      // and failed, the press does nothing.
      const failed = threadMessages.items().find((each) => each.id === message);
      if (failed?.local_status !== "failed") return;
      if (act === "retry") return void retry(failed);
      threadMessages.discard(failed);
      show();
    },
    typed: ({ value }) => threadMessages.write(value),
    // Messages that aren't confirmed come first, then the text in the field. Blank text drops out,
    // so an empty list means that nothing is unsent.
    unsent: () =>
      [
        ...threadMessages
          .items()
          .filter(isTemp)
          .map(({ body }) => body),
        threadMessages.text().trim(),
      ].filter(Boolean),
    keyPressed(event) {
      if (!(event.target instanceof HTMLTextAreaElement) || !isEnterToSend(event)) return;
      event.preventDefault();
      // `requestSubmit` raises the submit event, so Enter takes the same way as the send button.
      // `submit` would skip that event and load a page.
      event.target.form?.requestSubmit();
    },
    submitted: send,
  };
};
