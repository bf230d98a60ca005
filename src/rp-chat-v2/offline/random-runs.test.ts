/*
 * Plays a chat with random steps, faults and crashes, and checks that the story stays one of those
 * that the step allows. Before a step it notes what the story tells, then it runs the step,
 * reloads or recovers, and compares the result with the outcomes listed for that step. The
 * device's store outlives the pages, each of which gets a new model. Timers are faked, so their
 * time passes only where the test moves the clock.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { memoryStore } from "../../kit/memory-store";
import type { Store } from "../../kit/storage";
import { PreviewModel } from "./preview-model";
import { committedReply, currentReply } from "./stored-story";

/**
 * Pages crash, answers get lost, and the device runs out of room. In the end, every message that the member has sent
 * must be in the story exactly once and in order, together with the replies from which they continued.
 */

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

/**
 * The same seed gives the same numbers, so a failing seed can be run again. `>>> 0` makes the
 * result unsigned, which keeps the quotient from 0 up to, but not including, 1.
 */
const random = (seed: number) => () => {
  seed = (seed + 0x6d2b79f5) | 0;
  let mixed = Math.imul(seed ^ (seed >>> 15), 1 | seed);
  mixed = (mixed + Math.imul(mixed ^ (mixed >>> 7), 61 | mixed)) ^ mixed;
  return ((mixed ^ (mixed >>> 14)) >>> 0) / 4294967296;
};

/** The device's store for one page. Once the page has crashed, its writes no longer reach the device. */
function pageOn(device: Store, disk: { isFull: boolean }) {
  let writesLeft = Number.POSITIVE_INFINITY;
  let wasRefused = false;
  // Each call uses up one write, for `write` and `remove` alike. After `crashAfter(2)`, two calls
  // get through and the third doesn't, but `hasCrashed` is true as soon as the second has been
  // made.
  const isAlive = () => writesLeft-- > 0;
  const store: Store = {
    ...device,
    write(key, text) {
      // A crashed page is told that its write worked, so that it doesn't take the loss for a full
      // device.
      if (!isAlive()) return true;
      wasRefused ||= disk.isFull;
      return !disk.isFull && device.write(key, text);
    },
    remove: (key) => (isAlive() ? device.remove(key) : true),
  };
  return {
    store,
    crashAfter(writes: number) {
      writesLeft = writes;
    },
    hasCrashed: () => writesLeft <= 0,
    /** Whether a write was refused since the device last had everything. */
    wasRefused: () => wasRefused,
    hasCaughtUp() {
      wasRefused = false;
    },
  };
}

/** The messages of a story, each with the reply from which it continued. */
const toldBy = (model: PreviewModel) =>
  (model.controller.state.bundle?.turns ?? []).map((turn) => ({
    says: turn.prompt?.content ?? null,
    reply: (committedReply(turn) ?? currentReply(turn, turn.displayedVariantId))?.id ?? null,
  }));
type Told = ReturnType<typeof toldBy>;
const says = (told: Told) => told.map((turn) => turn.says);

/**
 * The rejection is caught before the clock moves, so it isn't left unhandled in the meantime. Work
 * that waits on timers for longer than these 7 seconds would hang here.
 */
async function finish<Result>(work: Promise<Result>): Promise<Result | "refused"> {
  const outcome = work.catch((): "refused" => "refused");
  await vi.advanceTimersByTimeAsync(7000);
  return outcome;
}

async function useRandomly(seed: number): Promise<void> {
  const next = random(seed);
  const chance = (share: number) => next() < share;
  const oneOf = <Each>(list: readonly Each[]): Each => list[Math.floor(next() * list.length)] as Each;
  const device = memoryStore();
  const disk = { isFull: false };

  let page = pageOn(device, disk);
  let model = new PreviewModel(page.store);
  async function reload(): Promise<void> {
    // Cuts off the old page first, so that work still running there can't write to the device
    // beside the new page.
    page.crashAfter(0);
    page = pageOn(device, disk);
    model = new PreviewModel(page.store);
    await model.init();
  }
  await model.init();

  /** Repeats the step that got no answer until it has one, sometimes on a new page. */
  async function recover(): Promise<void> {
    // The limit makes a step that never settles fail the check below, instead of looping forever.
    for (let tries = 0; tries < 20 && model.controller.state.phase === "recovery-required"; tries += 1) {
      if (chance(0.3)) await reload();
      if (chance(0.2)) model.server.loseContinuationAck = true;
      if (chance(0.2)) model.server.loseDeletionAck = true;
      await finish(model.retry());
    }
    model.server.loseContinuationAck = false;
    model.server.loseDeletionAck = false;
    expect(model.controller.state.phase, "it never recovers").toBe("provisional");
  }

  const history: ReturnType<typeof says>[] = [];
  for (let step = 0; step < 30; step += 1) {
    const before = toldBy(model);
    const latest = model.controller.latest();
    history.push(says(before));
    model.fault = chance(0.3) ? oneOf(["error", "timeout", "malformed", "save"]) : "none";
    model.delay = oneOf([0, 700]);
    model.server.loseContinuationAck = chance(0.2);
    model.server.loseDeletionAck = chance(0.3);
    const words = `${seed}/${step}`;
    // The stories that the step may lead to. A step that fails leaves the story as it was, so
    // `before` stays among them. Only what the turns say is compared, so `reply: null` in them has
    // no effect.
    let after: Told[] = [before];
    const does = oneOf(["send", "send", "send", "ai", "reroll", "choose", "edit", "delete"]);
    model.data.draft = does === "send" ? words : "";
    model.persist();
    // Allows 0 to 11 more writes, so the crash can come at once, in the middle of the step, or not
    // at all during it.
    if (chance(0.25)) page.crashAfter(Math.floor(next() * 12));
    disk.isFull = chance(0.1);
    if (does === "send" || does === "ai") {
      const message = does === "send" ? words : null;
      await finish(model.run(does === "send" ? "user" : "ai", message ?? ""));
      after = [[...before, { says: message, reply: null }], before];
    } else if (does === "reroll") {
      await finish(model.run("regenerate"));
    } else if (does === "choose" && latest && latest.variants.length > 0) {
      await finish(model.selectVariant(oneOf(latest.variants).id));
    } else if (does === "edit" && latest?.prompt) {
      await finish(model.editLatest("user", words));
      after = [before, [...before.slice(0, -1), { says: words, reply: null }]];
    } else if (does === "delete" && before.length > 2) {
      // Never picks the first turn: with three turns, this gives 1 or 2.
      const at = 1 + Math.floor(next() * (before.length - 1));
      const anchor = model.rp.turns[at];
      const messageId = anchor?.prompt?.id ?? anchor?.variants[0]?.id;
      if (!messageId) continue;
      await finish(model.deleteFrom(messageId));
      // A turn with a message is expected to go as a whole. One without is deleted from its first
      // reply on, so the turn itself stays and says null.
      const stays = anchor?.prompt ? [] : [{ says: null, reply: null }];
      after = [[...before.slice(0, at), ...stays], before];
    }

    if (!page.hasCrashed() && model.isSaved) page.hasCaughtUp();
    // Has to be read before a reload, since a new page starts with no refusal on record.
    const wasKept = !page.wasRefused();
    disk.isFull = false;
    if (page.hasCrashed()) await reload();
    else if (wasKept && chance(0.3)) {
      const shown = toldBy(model);
      await reload();
      // While a step is still to be repeated, the new page may show another story, so only a
      // settled one is compared.
      if (model.controller.state.phase === "provisional") expect(toldBy(model), "after a reload").toEqual(shown);
    } else page.crashAfter(Number.POSITIVE_INFINITY);
    await recover();

    const now = toldBy(model);
    const where = `seed ${seed}, step ${step}: ${does}`;
    if (!wasKept) {
      // The device was full, and the member was told. The story may be as it was at an earlier step.
      expect([...history, ...after.map(says)], where).toContainEqual(says(now));
      continue;
    }
    expect(after.map(says), where).toContainEqual(says(now));
    // The committed replies are those that were shown.
    const gone = now.slice(0, -1).map(({ reply }) => reply);
    // After a send to a story of two turns there are three, and the first two must have the
    // replies noted in `before`.
    expect(gone, where).toEqual(before.slice(0, gone.length).map(({ reply }) => reply));
    if (does === "send") {
      const isTold = says(now).includes(words);
      const isAnswered = now.at(-1)?.reply !== null;
      // The composer is emptied only if the message got into the story. Otherwise the member still
      // has the words.
      if (isAnswered) expect(model.data.draft, where).toBe(isTold ? "" : words);
    }
    const ids = model.rp.turns.flatMap((turn) => [
      turn.id,
      turn.prompt?.id ?? "",
      ...turn.variants.map(({ id }) => id),
    ]);
    // Turns without a message gave an empty id, and two of those would look like a duplicate.
    const named = ids.filter(Boolean);
    expect(new Set(named).size, where).toBe(named.length);
  }
}

// Seeds 0 to 59 are tests of their own, each with up to 30 steps.
test.each(Array.from({ length: 60 }, (_, seed) => [seed]))(
  "no message is lost (%i)",
  (seed) => useRandomly(seed),
  60_000,
);
