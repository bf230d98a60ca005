/*
 * Runs the conversation screen on a made-up data layer and checks through the DOM what a member
 * would see: read marks, scroll position, muting, resending, and messages kept from a closed tab.
 * Each test hands `open` its own operations, and `open` puts the layer on `window` before it calls
 * `thread`. A test can keep the array of messages and add to it later, which plays the service
 * receiving something. The function that `thread` returns is kept in `leave`, which ends the view
 * before the page is emptied.
 */
import "../../../page/theme.css";
import { afterEach, expect, it, vi } from "vitest";
import { QUICK_CALL_TIMEOUT } from "../../../backend/transport/fetch-timeout";
import { createSocialData, type SocialOperations } from "../../data";
import type { HubContext } from "../../hub/view";
import type { Message } from "../../records";
import { aConversation, aMessage } from "../sample-conversation";
import { thread } from "./thread";

const profile = { id: "ana", handle: "ana", displayName: "Ana Moor", avatarUrl: null, isCreator: false };
/**
 * The cast hides that `refresh` and the functions of `nav` are absent, so a test whose path calls
 * one of them has to add it here first.
 */
const hub = { session: { userId: "ana", profile }, setChrome() {}, nav: {} } as unknown as HubContext;
let leave: (() => void) | undefined;

async function open(
  messages: readonly Message[],
  impl: Partial<SocialOperations>,
  place: HTMLElement = document.body,
): Promise<void> {
  const data = createSocialData();
  // Copies the array on each call: a message pushed later is in the next answer but doesn't slip
  // into a page that was already handed out.
  const listMessages = async () => ({ items: [...messages], nextCursor: null });
  data.use({
    name: "preview",
    label: "",
    impl: { getConversation: async () => aConversation({}), listMessages, ...impl },
  });
  Object.assign(window, { RerozoraSocialData: data });
  leave = await thread(place, { id: "talk" }, hub);
}

afterEach(() => {
  leave?.();
  document.body.replaceChildren();
});

/**
 * The inner callback runs one frame after the outer one, so a whole frame has passed and work tied
 * to layout has had its chance before something is expected not to have happened.
 */
const nextFrames = () => new Promise((done) => requestAnimationFrame(() => requestAnimationFrame(done)));

it("a message counts as read once it has been visible", async () => {
  const messages = Array.from({ length: 40 }, (_, at) => aMessage({ id: `m${at}` }));
  const markRead = vi.fn(async (_id: string, _seen?: string) => true as const);
  let notify = () => {};
  const subscribe = async (_id: string, changed: () => void) => {
    notify = changed;
    return () => {};
  };
  // Stays outside the document at first, so the screen is fully built while nothing of it can be
  // visible.
  const place = document.createElement("div");
  await open(messages, { markRead, subscribe }, place);
  await nextFrames();
  // The messages aren't on the page yet, so the member hasn't read them.
  expect(markRead).not.toHaveBeenCalled();
  document.body.append(place);
  await expect.poll(() => markRead.mock.calls).toEqual([["talk", "2026-05-01T10:00:00Z"]]);

  const log = place.querySelector(".talk-log") as HTMLElement;
  // Away from the end, the new message is added below the visible part. It is then in the DOM but
  // unread, so the count has to stay at 1 until the log is scrolled down.
  log.scrollTop = 0;
  messages.push(aMessage({ id: "new", body: "And then?", createdAt: "2026-05-01T10:01:00Z" }));
  notify();
  await expect.poll(() => log.textContent).toContain("And then?");
  await nextFrames();
  expect(markRead).toHaveBeenCalledTimes(1);
  log.scrollTop = log.scrollHeight;
  await expect.poll(() => markRead).toHaveBeenCalledTimes(2);
});

it("a member who discards an undelivered message stays at the end of the conversation", async () => {
  const messages = Array.from({ length: 40 }, (_, at) => aMessage({ id: `m${at}` }));
  const sendMessage = () => Promise.reject(new TypeError("Failed to fetch"));
  await open(messages, { sendMessage, markRead: async () => true });
  const field = document.querySelector("textarea") as HTMLTextAreaElement;
  field.value = "Are you there?";
  field.form?.requestSubmit();
  const discard = () => document.querySelector<HTMLElement>('[data-action="discard"]');
  await expect.poll(discard).not.toBeNull();
  discard()?.click();
  await expect.poll(discard).toBeNull();
  const log = document.querySelector(".talk-log") as HTMLElement;
  // `scrollTop` can be a fraction while the two heights are rounded, so the end is a distance
  // below 1 rather than exactly 0: with heights of 2000 and 600, a `scrollTop` of 1399.5 leaves
  // 0.5.
  expect(log.scrollHeight - log.clientHeight - log.scrollTop).toBeLessThan(1);
});

it("Mute mutes, and Unmute takes it back", async () => {
  const setMuted = vi.fn(async (_id: string, _isMuted: boolean) => {});
  await open([], { setMuted, markRead: async () => true });
  // The second round depends on the first: "Unmute" is offered only if the screen has kept the
  // changed `muted`. The expected arguments are true, then false.
  for (const name of ["Mute", "Unmute"]) {
    document.querySelector<HTMLElement>('[aria-label="Conversation options"]')?.click();
    const choice = () =>
      [...document.querySelectorAll("button")].find(({ textContent }) => textContent?.trim() === name);
    await expect.poll(() => choice()).toBeDefined();
    choice()?.click();
    await expect.poll(() => setMuted).toHaveBeenLastCalledWith("talk", name === "Mute");
    // The menu has to be gone before the next round opens it again.
    await expect.poll(() => choice()).toBeUndefined();
  }
});

it("retrying a slow message sends the same client id, and the message is shown once", async () => {
  // Only these two are faked, so animation frames go on as usual. It comes before `open`, so that
  // the timeouts of the screen are the faked ones.
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout"] });
  try {
    const answers: (() => void)[] = [];
    const sendMessage = vi.fn(
      (_id: string, body: string, clientId: string) =>
        new Promise<Message>((done) => {
          answers.push(() => done(aMessage({ id: "m9", senderId: "ana", body, clientId })));
        }),
    );
    const messages: Message[] = [];
    await open(messages, { sendMessage, markRead: async () => true });
    const field = document.querySelector("textarea") as HTMLTextAreaElement;
    field.value = "Are you there?";
    field.form?.requestSubmit();
    // The first call is still pending here. The time limit alone makes the message count as failed
    // and brings up the retry button.
    await vi.advanceTimersByTimeAsync(QUICK_CALL_TIMEOUT + 100);
    const retry = () => document.querySelector<HTMLElement>('[data-action="retry"]');
    expect(retry()).not.toBeNull();
    retry()?.click();
    await vi.advanceTimersByTimeAsync(1);
    const [first, second] = sendMessage.mock.calls;
    expect(second).toEqual(first);
    const shown = document.querySelector(".talk-message");
    // The service now lists the message too, under the client id that was the third argument of
    // the first call. With the late answer and the answer to the retry it comes in three times,
    // and one element has to remain.
    messages.push(aMessage({ id: "m9", senderId: "ana", clientId: first?.[2] ?? "" }));
    for (const answer of answers) answer();
    await vi.advanceTimersByTimeAsync(1);
    expect([...document.querySelectorAll(".talk-message")]).toEqual([shown]);
    expect(retry()).toBeNull();
  } finally {
    vi.useRealTimers();
  }
});

it("a message whose tab was closed too soon is no longer shown as undelivered once it has arrived", async () => {
  const left = (clientId: string) => ({ clientId, body: "Hello", createdAt: new Date(), status: "sending" });
  // The key ends in the conversation's id, which is why `getConversation` answers with "left"
  // although the view is opened as "talk".
  sessionStorage.setItem("rerozora.talk.ana.left", JSON.stringify({ messages: ["c1", "c2"].map(left) }));
  const messages: Message[] = [];
  const arrived = (clientId: string) => aMessage({ id: `m ${clientId}`, senderId: "ana", body: "Hello", clientId });
  await open(messages, {
    getConversation: async () => aConversation({ id: "left" }),
    markRead: async () => true,
    listMessages: async (_id, { before } = {}) =>
      before ? { items: [arrived("c1")], nextCursor: null } : { items: [...messages], nextCursor: "earlier" },
  });
  const states = () => [...document.querySelectorAll<HTMLElement>(".talk-message")].map(({ dataset }) => dataset.state);
  expect(states()).toEqual(["failed", "failed"]);
  messages.push(arrived("c2"));
  window.dispatchEvent(new Event("online"));
  // "c2" is now among the newest messages, and the unconfirmed "c1" stands below it. Only the
  // earlier page, requested with `before`, contains "c1".
  await expect.poll(states).toEqual(["sent", "failed"]);
  // The other message is on an earlier page, because others have written a lot since.
  document.querySelector<HTMLElement>('[data-action="earlier"]')?.click();
  await expect.poll(states).toEqual(["sent", "sent"]);
});
