import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { QUICK_CALL_TIMEOUT } from "../../../backend/transport/fetch-timeout";
import { unsentStore } from "../../../backend/unsent-store";
import { tabsOfOneBrowser } from "../../../kit/fake-page-locks";
import { memoryStore } from "../../../kit/memory-store";
import { type Dice, runRandomly } from "../../../kit/random-runs";
import { sendQueue } from "../../../kit/send-queue";
import { pause } from "../../../kit/wait";
import type { Message } from "../../records";
import { aMessage } from "../sample-conversation";
import { messagesIn } from "./message-log";
import { messagePages } from "./message-pages";
import { createOutbox, type OutboxParts } from "./outbox";

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

const CONNECTIONS = ["works", "works", "is gone", "loses answers", "hangs", "swallows all"];

const aDevice = (name: string, member: string) => ({
  ...{ name, member, connection: "works" },
  ...{ store: memoryStore(), tabs: tabsOfOneBrowser() },
});
type Device = ReturnType<typeof aDevice>;

/** Opens a browser tab with the conversation. `stored` holds the messages that the service has. */
async function open(device: Device, stored: Message[], { roll }: Dice, tab = memoryStore()) {
  const pages = device.tabs.open();
  const store = unsentStore({ device: device.store, tab, pages, atPause() {} }, device.member, "talk");
  /** The client ids of the messages written here, in order. */
  const written: string[] = [];
  /** The client ids in the order in which the service received them. */
  const arrived: string[] = [];
  /** The client ids of messages that failed, and of those that the member then discarded. */
  const [late, discarded] = [new Set<string>(), new Set<string>()];
  let isLeft = false;
  /** The failure of requests that closing the page has broken off. */
  const brokenOff = new TypeError("Failed to fetch");
  let breakOff = () => {};
  const left = new Promise<never>((_, fail) => {
    breakOff = () => fail(brokenOff);
  });
  left.catch(() => {});

  const deliver: OutboxParts["deliver"] = async ({ body, clientId }) => {
    const { connection, member } = device;
    if (connection === "is gone") throw new TypeError("Failed to fetch");
    await pause(roll(connection === "hangs" ? 2 * QUICK_CALL_TIMEOUT : 500));
    if (connection === "swallows all" || (isLeft && roll(2) === 0)) return new Promise(() => {});
    const isSame = (each: Message) => each.senderId === member && each.clientId === clientId;
    const message = stored.find(isSame) ?? aMessage({ id: `m${stored.length}`, senderId: member, body, clientId });
    if (!stored.includes(message)) stored.push(message);
    arrived.push(clientId);
    await pause(roll(500));
    if (connection === "loses answers") throw new TypeError("Failed to fetch");
    return message;
  };
  const outbox = createOutbox({
    ...{ store, key: "rerozora.talk.talk", enqueue: sendQueue(QUICK_CALL_TIMEOUT), changed() {} },
    deliver: (message) => Promise.race([deliver(message), left]),
    showFailure(failure) {
      if (failure !== brokenOff) for (const { clientId } of failed()) late.add(clientId);
    },
  });
  const failed = () => outbox.now().messages.filter(({ status }) => status === "failed");
  const messages = messagePages(
    async () => {
      const items = [...stored];
      await pause(roll(2000));
      return { items, nextCursor: null };
    },
    () => true,
  );
  async function look(): Promise<void> {
    const items = device.connection === "works" && (await messages.newest());
    if (items) outbox.removeArrived(items);
  }
  outbox.setListener({
    failed: look,
    arrived(message) {
      messages.add(message);
      void look();
    },
  });
  await outbox.takeOver();
  return {
    ...{ device, tab, outbox, failed },
    shown: () => messagesIn(messages.now()),
    /** Whether the messages reached the service in the order in which they were written. */
    isInOrder() {
      const inTime = arrived.filter((each) => written.includes(each) && !late.has(each));
      const inOrder = written.filter((each) => !late.has(each));
      return inTime.join() === inOrder.slice(0, inTime.length).join();
    },
    send(body: string) {
      outbox.send(body);
      written.push(outbox.now().messages.at(-1)?.clientId ?? "");
    },
    look,
    /** Whether each message that wasn't discarded is shown exactly once. */
    isWhole() {
      const shown = [...messagesIn(messages.now()), ...outbox.now().messages].map(({ clientId }) => clientId ?? "");
      return (
        new Set(shown).size === shown.length && written.every((each) => discarded.has(each) || shown.includes(each))
      );
    },
    discard(clientId: string) {
      discarded.add(clientId);
      outbox.discard(clientId);
    },
    /** A killed tab loses the last typed letters, but no message. */
    async close(isKilled = false) {
      if (!isKilled) store.settle();
      isLeft = true;
      breakOff();
      await vi.advanceTimersByTimeAsync(50);
      outbox.end();
      pages.close();
    },
  };
}
type Page = Awaited<ReturnType<typeof open>>;

const wordsIn = (texts: readonly string[]): string[] => texts.flatMap((text) => text.match(/w\d+/g) ?? []).sort();
const bodiesOf = (messages: readonly { body: string }[]): string[] => messages.map(({ body }) => body);

/**
 * Two members talk over bad connections; one of them uses a laptop and two tabs on a phone. Tabs are closed at any
 * time. At the end each word exists as often as it was typed: in a delivered message, an undelivered one or a draft.
 * The messages are in order, discarded ones weren't sent, and all screens show the same.
 */
async function live(dice: Dice, diary: string[]): Promise<void> {
  const { roll, oneOf } = dice;
  const stored: Message[] = [];
  const devices = [aDevice("phone", "ana"), aDevice("laptop", "ana"), aDevice("Ben’s", "ben")] as const;
  const [phone] = devices;
  const all: Page[] = [];
  const here = new Set<Page>();
  const closed: Page[] = [];
  async function show(device: Device, tab?: Page["tab"]): Promise<void> {
    const page = await open(device, stored, dice, tab);
    all.push(page);
    here.add(page);
  }
  for (const device of [phone, ...devices]) await show(device);
  let [count, who] = [0, ""];
  const note = (what: string) => diary.push(`${who} ${what}`);
  const expected: string[] = [];

  const actions: Record<string, (page: Page) => unknown> = {
    type({ outbox }) {
      const word = `w${++count}`;
      note(`types ${word}`);
      expected.push(word);
      outbox.keepDraft(`${outbox.now().draft} ${word}`);
    },
    send({ outbox, send }) {
      const { draft } = outbox.now();
      if (!draft) return;
      note(`sends "${draft}"`);
      send(draft);
    },
    repeat({ outbox, send }) {
      const { draft } = outbox.now();
      const body = oneOf(stored)?.body;
      if (!body || draft) return;
      note(`sends "${body}" as well`);
      expected.push(...wordsIn([body]));
      send(body);
    },
    retry({ failed, outbox }) {
      const message = oneOf(failed());
      if (!message) return;
      note(`sends "${message.body}" again`);
      outbox.retry(message.clientId);
    },
    async discard({ failed, discard }) {
      const message = oneOf(failed());
      if (!message) return;
      // A message that hangs may still arrive, even if it is discarded. So wait until it can no longer do so.
      await vi.advanceTimersByTimeAsync(2 * QUICK_CALL_TIMEOUT);
      if (!failed().includes(message) || stored.some(({ clientId }) => clientId === message.clientId)) return;
      note(`discards "${message.body}"`);
      discard(message.clientId);
      for (const word of wordsIn([message.body])) expected.splice(expected.indexOf(word), 1);
    },
    look: ({ look }) => void look(),
    travel({ device }) {
      device.connection = oneOf(CONNECTIONS);
      note(`has a connection that ${device.connection}`);
    },
    async close(page) {
      const isKilled = !page.outbox.now().draft && roll(2) === 0;
      note(isKilled ? "loses the page" : "closes the page");
      here.delete(page);
      closed.push(page);
      await page.close(isKilled);
    },
  };

  for (let step = 0; step < 40; step += 1) {
    await vi.advanceTimersByTimeAsync(oneOf([0, 0, 50, 1000, QUICK_CALL_TIMEOUT]));
    const [before] = roll(3) === 0 ? closed.splice(roll(closed.length), 1) : [];
    if (before) {
      diary.push(`${before.device.name} opens the conversation`);
      await show(before.device, roll(2) === 0 ? before.tab : undefined);
    }
    const page = oneOf([...here]);
    if (!page) continue;
    who = `${page.device.name} (${all.indexOf(page)})`;
    await actions[oneOf(["type", "send", "type", "send", ...Object.keys(actions)])]?.(page);
    for (const each of here) expect(each.isWhole()).toBe(true);
  }

  await vi.advanceTimersByTimeAsync(10 * QUICK_CALL_TIMEOUT);
  for (const device of devices) device.connection = "works";
  for (const page of here) void page.look();
  await vi.advanceTimersByTimeAsync(QUICK_CALL_TIMEOUT);
  for (const page of here) expect(page.shown()).toEqual(stored);
  expect(all.filter((page) => !page.isInOrder())).toEqual([]);
  for (const page of here) await page.close();
  const last = await Promise.all(devices.map((device) => open(device, stored, dice)));
  for (const page of last) void page.look();
  await vi.advanceTimersByTimeAsync(QUICK_CALL_TIMEOUT);
  const left = last.map(({ outbox }) => outbox.now());
  const texts = [...bodiesOf(stored), ...left.flatMap(({ draft, messages }) => [draft, ...bodiesOf(messages)])];
  expect(wordsIn(texts)).toEqual(expected.sort());
}

it("messages sent over bad connections are neither lost nor doubled, and stay in order", () => runRandomly(150, live));
