/*
 * Plays a story by dice: each step starts one or two actions in two tabs that share one member and
 * one RP, and after it the service may add knowledge or a tab may be closed and opened again. Page
 * calls pass through a lossy layer and then one queue, while the test's own reads and writes skip
 * the losses. Each tab records what its member wrote, and `removed` collects the texts that the
 * service dropped. At the end the losses stop, both tabs retry, save and refresh, and the stored
 * bundle is compared with the tabs and their records.
 */
import { afterAll, beforeAll, expect, test } from "vitest";
import { startBackend } from "../../../local-backend/server";
import { localBackendAt, type TestMember } from "../../../local-backend/testing";
import { tabsOfOneBrowser } from "../../kit/fake-page-locks";
import { memoryStore } from "../../kit/memory-store";
import { type Fields, recordOf, recordsOf, textOf } from "../../kit/read";
import { serialQueue } from "../../kit/serial-queue";
import type { Store } from "../../kit/storage";
import { StoryContinued } from "./attempts";
import { playPersona } from "./names";
import { currentPersona } from "./persona";
import { type Calls, testBackend, testModel } from "./test-model";
import { savedTurns } from "./turns";
import type { ConnectedRpModel } from "./types";

/**
 * A member plays in two tabs over a bad connection, while the service adds notes of its own to the story. Whatever gets
 * lost on the way, the stored RP has to end up as the member sees it, with each of their texts in it exactly once.
 */
let server: Awaited<ReturnType<typeof startBackend>>;
let local: ReturnType<typeof localBackendAt>;
let member: TestMember;

// One server and one member serve all seeds. The stories don't mix, because each test makes its
// own RP.
beforeAll(async () => {
  server = await startBackend();
  local = localBackendAt(server.origin);
  member = await local.newMember();
});
afterAll(() => server.close());

/** A memory that both tabs write to, each its own part. */
const SHARED = "shared";

/** `SEEDS=4,5 STEPS=200 npx vitest …` plays other stories. */
const seeds = (process.env.SEEDS ?? "1,2,3").split(",").map(Number);
const steps = Number(process.env.STEPS ?? 70);

test.each(seeds)("a long story over a bad connection, seed %i", async (seed) => {
  // A seed gives the same numbers in the same order, but which action draws which number also
  // depends on how the calls interleave.
  const dice = diceOf(seed);
  const rpId = await local.newRp(member);
  const removed = new Set<string>();
  // Asks the service directly instead of through the queue, because queued work calls it: there,
  // waiting for a queued read would mean waiting for itself.
  const said = async () => {
    const bundle = recordOf(await local.edge(member, "zeduzururizi-core", "get_rp_bundle", { id: rpId }));
    return recordsOf(bundle.messages).map((row) => textOf(row.content));
  };
  /** Runs one call after another, so that the test knows exactly which messages an edit or a deletion has removed. */
  const service = serialQueue();
  const calls: Calls = {
    edge: (name, action, input) => service.add(() => local.edge(member, name, action, input)),
    // Compares the messages before and after the call within one place in the queue, so that no
    // other call can come between and be blamed for a missing text.
    rpc: (name, input) =>
      service.add(async () => {
        const before = await said();
        const answer = await local.rpc(member, name, input);
        const after = new Set(await said());
        for (const text of before) if (!after.has(text)) removed.add(text);
        return answer;
      }),
  };
  const connection = { trouble: 0.12 };
  /** Loses some requests on their way there, and some answers on their way back. */
  const lossy = async (call: () => Promise<unknown>) => {
    // One draw decides both losses. At 0.12, a draw of 0.05 fails before the service hears of it,
    // 0.2 fails although the work is done, and 0.5 gets its answer.
    const luck = dice.next();
    if (luck < connection.trouble) throw new TypeError("Failed to fetch");
    const answer = await call();
    if (luck < connection.trouble * 2) throw new TypeError("Failed to fetch");
    return answer;
  };
  const bundle = async () => recordOf(await calls.edge("zeduzururizi-core", "get_rp_bundle", { id: rpId }));

  // Shared by both tabs and by each page that is opened later. Only `storage` belongs to a single
  // tab.
  const [device, browser, saves] = [memoryStore(), tabsOfOneBrowser(), serialQueue()];
  const oneAtATime = <Result>(_name: string, work: () => Promise<Result>) => saves.add(work);
  /** Opens a page in a tab. Once it is closed, it gets no more answers. */
  const openPage = async (storage: Store) => {
    const page = { isOpen: true, ...browser.open() };
    const whileOpen = async (call: () => Promise<unknown>) => {
      // For a closed page, `finally` waits for a promise that never settles, so neither an answer
      // nor a failure reaches the old model.
      const answer = await lossy(call).finally(() => page.isOpen || new Promise(() => {}));
      return answer;
    };
    const backend = testBackend(member.id, {
      edge: (name, action, input) => whileOpen(() => calls.edge(name, action, input)),
      rpc: (name, input) => whileOpen(() => calls.rpc(name, input)),
    });
    const model = testModel(backend, rpId, { storage, device, pages: page, oneAtATime });
    // Opening has to get through the same losses, so it is repeated until `init` gives something
    // truthy. A rejection counts as null.
    while (!(await model.init().catch(() => null)));
    const close = () => {
      model.keepUnsaved();
      page.isOpen = false;
      page.close();
    };
    return { model, close };
  };
  const open = async (name: string) => {
    const storage = memoryStore();
    // What the tab's member expects to find at the end: their memories as title and text, their
    // entries, their last note, and the message that is being sent.
    const kept = { memories: new Map<string, string>(), entries: new Set<string>(), notes: "", composing: "" };
    return { name, storage, ...kept, ...(await openPage(storage)) };
  };
  type Tab = Awaited<ReturnType<typeof open>>;
  // Added before the tabs open, so that both know it, and before all other memories: the check at
  // the end takes the first one as the shared one.
  await calls.edge("zeduzururizi-write", "add_memory", { rp_id: rpId, memory: { title: SHARED } });
  const tabs = [await open("first"), await open("second")];
  const learned = new Set<string>();
  const confirmed = new Set<string>();
  let count = 0;
  const words = (kind: string) => {
    count += 1;
    return `${kind} ${count}`;
  };

  // Waits its turn in the queue, so that it sees the result of calls that were queued before it.
  const stored = () => service.add(said);
  const actions: Record<string, (tab: Tab) => Promise<unknown>> = {
    async send(tab) {
      const { model } = tab;
      // One step can pick the same tab twice. The second sending then does nothing, since both
      // would use the same draft.
      if (tab.composing) return;
      // Text left in the draft, for example by a sending that failed, goes first. New words are
      // made only for an empty draft.
      tab.composing = model.data.draft || words("message");
      const text = tab.composing;
      model.data.draft = text;
      const sending = model.run("user", text);
      const typed = dice.next() < 0.2 ? words("typed meanwhile") : "";
      if (typed) model.data.draft = typed;
      if (await sending) confirmed.add(text);
      const kept = [model.data.draft, ...(await stored()), ...removed];
      for (const written of [text, typed].filter(Boolean)) {
        // The newer typing has taken the draft's place, so only that is looked for here. The sent
        // text is still checked at the end if its sending was confirmed.
        if (written === text && typed) continue;
        expect(kept, `${written} is gone`).toContain(written);
      }
      tab.composing = "";
    },
    goOn: ({ model }) => model.run("ai"),
    reroll: ({ model }) => model.run(model.freshReplyKind()),
    retry: ({ model }) => model.retry().catch(expectStoryContinued),
    async choose({ model }) {
      // Both choices are started without waiting, so that they overlap each other and, half of the
      // time, a continuation too.
      const choices = [1, 2].map(() => {
        const reply = dice.oneOf(model.controller.latest()?.variants ?? []);
        return reply && model.selectVariant(reply.id);
      });
      if (dice.next() < 0.5) await model.run("ai");
      await Promise.all(choices);
    },
    edit: ({ model }) => model.editLatest("user", words("edited")),
    async cut({ model }) {
      // Picks from the last three turns. A turn without a prompt is left alone, and an older one
      // takes the turns after it into the deletion.
      const prompt = dice.oneOf(model.rp.turns.slice(-3))?.prompt;
      if (prompt) await model.deleteFrom(prompt.id).catch(() => {});
    },
    async remember(tab) {
      const { model, memories } = tab;
      const title = `${tab.name} ${words("memory")}`;
      // Recorded before the save, whose failure is ignored: the memory has to arrive with some
      // later save, at the latest the one after the losses stop.
      memories.set(title, "new");
      const row = { id: crypto.randomUUID(), title, text: "new", source: "manual" as const, archived: false };
      model.data.memories.push({ ...row, whoRemembers: [], participants: [], lockedFields: [], isPrivate: false });
      await model.save().catch(() => {});
    },
    async rewrite({ model, memories }) {
      const known = model.data.memories.filter(({ title }) => memories.has(title));
      const [changed, gone] = [dice.oneOf(known), dice.oneOf(known)];
      if (!changed || !gone) return;
      changed.text = words("rewritten");
      memories.set(changed.title, changed.text);
      // Both picks can be the same memory, which is then rewritten and kept. Only the tab's own
      // memories are candidates, so the tabs' records stay independent.
      if (changed !== gone) {
        model.data.memories = model.data.memories.filter((row) => row !== gone);
        memories.delete(gone.title);
      }
      await model.save().catch(() => {});
    },
    async note(tab) {
      tab.notes = words("note");
      const { data } = tab.model;
      // The tabs write to the same documents and the same memory, but to different fields. Neither
      // may lose its part to the other's save.
      const isFirst = tab.name === "first";
      data[isFirst ? "sceneNotes" : "sceneEnvironment"] = tab.notes;
      playPersona(data, { ...data.persona, [isFirst ? "role" : "notes"]: tab.notes });
      const shared = data.memories.find(({ title }) => title === SHARED);
      if (shared) shared[isFirst ? "text" : "story_where"] = tab.notes;
      const title = words("entry");
      tab.entries.add(title);
      tab.model.data.bible[0]?.push({ id: crypto.randomUUID(), title, text: "", source: "manual" });
      tab.model.data.threads += `\n${title}`;
      await tab.model.save().catch(() => {});
    },
    refresh: ({ model }) => model.refresh().catch(() => {}),
  };

  async function reloadWhileSending(tab: Tab): Promise<void> {
    const text = tab.model.data.draft || words("message");
    tab.model.data.draft = text;
    void tab.model.run("user", text);
    await new Promise((later) => setTimeout(later, dice.next() * 30));
    tab.close();
    // Sometimes the tab is gone, and the story is opened in a new one.
    if (dice.next() < 0.5) tab.storage = memoryStore();
    // Changes the tab in place, because `tabs` holds this object. The model and `close` are
    // replaced, while the records of what was written stay.
    Object.assign(tab, await openPage(tab.storage));
    expect([tab.model.data.draft, ...(await stored()), ...removed], `${text} is gone`).toContain(text);
  }

  for (let step = 0; step < steps; step += 1) {
    // In about three of ten steps a second action starts before the first has ended, in either
    // tab.
    const doing = [dice.oneOf(tabs)].concat(dice.next() < 0.3 ? dice.oneOf(tabs) : []).map((tab) => {
      const name = dice.oneOf(Object.keys(actions)) ?? "send";
      return tab && actions[name]?.(tab);
    });
    await Promise.all(doing);
    if (dice.next() < 0.2) learned.add(await learn(calls, rpId, words("learned")));
    const reloaded = dice.next() < 0.15 ? dice.oneOf(tabs) : undefined;
    if (reloaded) await reloadWhileSending(reloaded);
  }

  // `lossy` reads this at each call, so pages that are already open stop losing requests too.
  connection.trouble = 0;
  for (const { model } of tabs) {
    for (let tries = 0; model.controller.state.error && tries < 5; tries += 1)
      await model.retry().catch(expectStoryContinued);
    await model.save();
  }
  // A loop of its own, because the first tab can only see the second one's last save once both
  // have saved.
  for (const { model } of tabs) await model.refresh();

  const end = await bundle();
  const turns = savedTurns(recordsOf(end.messages));
  const outline = ({ rp }: Pick<ConnectedRpModel, "rp">) =>
    rp.turns.map(({ prompt, displayedVariantId }) => [prompt?.content, displayedVariantId]);
  for (const { model } of tabs) expect(outline(model)).toEqual(outline({ rp: { ...model.rp, turns } }));

  const told = turns.flatMap(({ prompt }) => prompt?.content ?? []);
  // A message that was sent again after a lost answer must not be stored twice. The texts are
  // numbered, so equal ones can only be repeats.
  expect(told.length).toBe(new Set(told).size);
  for (const text of confirmed) expect([...told, ...removed]).toContain(text);

  const state = recordOf(end.state);
  const titles = recordsOf(recordOf(state.world_bible).overview).map(({ title }) => title);
  const scene = recordOf(state.scene);
  const threads = recordsOf(scene.threads).map(({ title }) => title);
  const [shared, ...others] = recordsOf(end.memories);
  const memories = others.map(({ title, what_happened }) => [title, what_happened]);
  // Sorted on both sides, because the order in which the two tabs' memories arrive depends on the
  // losses.
  expect(memories.toSorted()).toEqual(tabs.flatMap((tab) => [...tab.memories]).toSorted());
  for (const title of [...learned, ...tabs.flatMap(({ entries }) => [...entries])]) {
    // Comparing with a list of one finds both mistakes: a lost title gives an empty list, a
    // doubled one gives two.
    expect(titles.filter((each) => each === title)).toEqual([title]);
    expect(threads.filter((each) => each === title)).toEqual([title]);
  }
  const notes = tabs.map((tab) => tab.notes);
  expect([scene.notes ?? "", scene.environment ?? ""]).toEqual(notes);
  expect([shared?.what_happened, shared?.story_where]).toEqual(notes);
  for (const { model } of tabs) {
    const { role = "", notes: about = "" } = currentPersona(model.data);
    expect([role, about]).toEqual(notes);
  }
});

/** The other tab may have continued the story, so that Retry is refused. */
const expectStoryContinued = (failure: unknown) => expect(failure).toBeInstanceOf(StoryContinued);

/** Adds what the service has learned from the story, to the same documents that the member changes. */
async function learn(calls: Calls, rp_id: string, title: string): Promise<string> {
  const state = recordOf(recordOf(await calls.edge("zeduzururizi-core", "get_rp_bundle", { id: rp_id })).state);
  const save = (doc_type: string, payload: Fields) =>
    calls.edge("zeduzururizi-core", "save_state", { rp_id, doc_type, payload });
  const [world, scene] = [recordOf(state.world_bible), recordOf(state.scene)];
  // The new entry goes in front and has no id, so the rows after it move by one place. The rest of
  // the document is written back as it was read.
  await save("world_bible", { ...world, overview: [{ title, description: "" }, ...recordsOf(world.overview)] });
  await save("scene", { ...scene, threads: [...recordsOf(scene.threads), { title }] });
  return title;
}

/**
 * Repeatable random numbers from 0 up to, but not including, 1. Seed 1 gives about 0.00002 and
 * then 0.085. A seed of 0 would give 0 each time. The products stay far below the limit for exact
 * integers.
 */
function diceOf(seed: number) {
  let state = seed;
  const next = () => {
    state = (state * 48_271) % 2_147_483_647;
    return state / 2_147_483_647;
  };
  return {
    next,
    // An empty list gives undefined, but still uses up a number.
    oneOf: <Item>(items: readonly Item[]): Item | undefined => items[Math.floor(next() * items.length)],
  };
}
