/*
 * Runs the model against a local backend to check that messages, choices, edits and deletions are
 * neither lost nor done twice when requests fail, stall or overlap with another tab. One server
 * and one member serve the whole run, while each test works in RPs of its own. Calls go from the
 * model through `backend` to the server, where a test can drop, delay or hold them; a fault or
 * hold has to be set before the call it is meant for. A second model on the same RP plays another
 * tab, and a second model on the same tab storage plays a reload.
 */
import { afterAll, beforeAll, describe, expect, test } from "vitest";
import { startBackend } from "../../../local-backend/server";
import { localBackendAt, type TestMember } from "../../../local-backend/testing";
import { memoryStore } from "../../kit/memory-store";
import { recordOf } from "../../kit/read";
import { latestTurnIds } from "./attempts";
import { categoryIndex } from "./categories";
import { testBackend, testModel } from "./test-model";
import { displayedVariant } from "./turns";
import type { ConnectedRpModel, RpBackend } from "./types";

let server: Awaited<ReturnType<typeof startBackend>>;
let local: ReturnType<typeof localBackendAt>;
let member: TestMember;
let backend: RpBackend;

beforeAll(async () => {
  server = await startBackend();
  local = localBackendAt(server.origin);
  member = await local.newMember();
  backend = testBackend(member.id, {
    edge: (name, action, input) => local.edge(member, name, action, input),
    rpc: (name, input) => local.rpc(member, name, input),
  });
});
afterAll(() => server.close());

const newRp = () => local.newRp(member);
/** A tab in a browser of its own. */
const newTab = () => ({ storage: memoryStore(), device: memoryStore() });
/**
 * The default tab is made anew for each call, so two opened models share stored drafts only when a
 * test passes the same tab to both.
 */
const opened = async (tab = newTab()) => testModel(backend, await newRp(), tab).init();
/**
 * Turns without a message of the member add nothing here, so a story of "Hello", an AI turn and
 * "Come in" gives ["Hello", "Come in"].
 */
const prompts = (model: ConnectedRpModel) => model.rp.turns.flatMap(({ prompt }) => prompt?.content ?? []);
const shown = (model: ConnectedRpModel) => displayedVariant(model.controller.latest())?.id;
/** A reply shows before the story has been read again. This waits for that read, even if it fails. */
const readBehind = (model: ConnectedRpModel) => model.reconcile().catch(() => {});
const draftKey = (model: ConnectedRpModel) => `rerozora.draft.${model.activeId}`;
const CHAT = "functions/zeduzururizi-chat";
const BUNDLE = "functions/zeduzururizi-core/get_rp_bundle";
const SELECT = "rpc/zeduzururizi_select_response_v2";
/**
 * After LOST the work is done and only its answer goes astray, so reading the story again can
 * prove it. After UNREACHED nothing has changed, and Retry has to do the work.
 */
const LOST = { drop: "after" } as const;
const UNREACHED = { drop: "before" } as const;

test("an RP that is opened without an id or a session says why it can't be", async () => {
  expect(() => testModel(backend, "")).toThrow("Open a saved RP from My RPs.");
  const visitor = { ...backend, requireUser: () => Promise.reject(new Error("Sign in to continue.")) };
  // An id in capitals gets past the check that an empty one fails; here it is init that rejects,
  // because of the session.
  const model = testModel(visitor, (await newRp()).toUpperCase());
  await expect(model.init()).rejects.toThrow("Sign in to continue.");
  expect(model.controller.state.phase).toBe("closed");
});

describe("a reply", () => {
  test("clears the message and the commands that were sent for it, and nothing newer", async () => {
    const tab = newTab();
    const model = await opened(tab);
    model.set("commands", [{ id: "1", text: "Slow down.", kind: "ooc" }]);
    model.data.draft = "Hello there ";
    model.persist();
    // Holding the request keeps the reply pending, which gives the test time to look at the
    // running state and to change the model before the answer comes.
    const held = await local.hold({ call: CHAT });
    const sent = model.run("user", "Hello there");
    expect(model.controller.state).toMatchObject({ phase: "generating", generationTurnId: "next-saved-turn" });
    expect(await model.run("ai")).toBe(false);
    await held.arrived();
    // The request has already arrived, so this command can't be part of it. Confirming the reply
    // removes only the ids noted when it was asked for, here "1", and "2" stays.
    model.data.commands.push({ id: "2", text: "Speed up.", kind: "ooc" });
    await held.release();
    expect(await sent).toBe(true);
    expect(prompts(model)).toEqual(["Hello there"]);
    expect([model.data.draft, tab.storage.read(draftKey(model))]).toEqual(["", null]);
    model.persist();
    const reopened = await testModel(backend, model.activeId, tab).init();
    for (const { data } of [model, reopened]) expect(data.commands.map(({ id }) => id)).toEqual(["2"]);
    // The reply quotes the first command, which shows that it was sent along and not merely
    // cleared.
    expect(displayedVariant(model.controller.latest())?.content).toContain("(Slow down.)");

    const next = model.run("user", "Come in");
    // The new draft doesn't begin with the sent words "Come in", so nothing is cut from it when
    // the reply is confirmed.
    model.data.draft = "typed meanwhile";
    expect(await next).toBe(true);
    expect(model.data.draft).toBe("typed meanwhile");
  });

  test.each([
    ["the answer is lost", { call: CHAT, ...LOST }, true],
    ["the service fails after it has stored the message", { call: CHAT, breakAt: "reply" }, false],
    ["the request never arrives", { call: CHAT, ...UNREACHED }, false],
  ])("is neither lost nor doubled when %s", async (_case, fault, done) => {
    const model = await opened();
    model.data.draft = "Hello";
    await local.fault(fault);
    expect(await model.run("user", "Hello")).toBe(done);
    expect(model.controller.state.error === null).toBe(done);
    // The words must be in exactly one place, the composer or the story. A lost answer gives ["",
    // "Hello"] and an unreached request ["Hello"]; both come to ["Hello"] once empty strings are
    // dropped.
    expect([model.data.draft, ...prompts(model)].filter(Boolean)).toEqual(["Hello"]);
    if (!done) expect(await model.retry()).toBe(true);
    expect(prompts(model)).toEqual(["Hello"]);
    expect(model.controller.latest()?.variants).toHaveLength(1);
    // The first request is settled by now, so the same words are a second message with a request
    // id of their own, not a repeat.
    expect(await model.run("user", "Hello")).toBe(true);
    expect(prompts(model)).toEqual(["Hello", "Hello"]);
  });

  test("shows even if the story can't be read afterwards, but the next one waits for that", async () => {
    const model = await opened();
    const offline = await local.fault({ call: BUNDLE, lasting: true, ...UNREACHED });
    expect(await model.run("user", "Hello")).toBe(true);
    expect(prompts(model)).toEqual(["Hello"]);
    // The read that follows the reply has to fail before the next message is tried; otherwise the
    // test wouldn't show that an unread story holds that message back.
    await readBehind(model);
    expect(await model.run("user", "Are you there?")).toBe(false);
    await offline.clear();
    expect(await model.retry()).toBe(true);
    expect(prompts(model)).toEqual(["Hello", "Are you there?"]);
  });

  test("shows at once, and an earlier read that arrives late doesn't remove it", async () => {
    const model = await opened();
    const held = await local.hold({ call: BUNDLE });
    const reading = model.reconcile();
    await held.arrived();
    expect(await model.run("user", "Hello")).toBe(true);
    expect(await model.run("regenerate")).toBe(true);
    const [first = "", second] = model.controller.latest()?.variants.map(({ id }) => id) ?? [];
    expect([prompts(model), shown(model)]).toEqual([["Hello"], second]);
    // Notes the number of messages at each change the model announces. A late read that took the
    // story back to its empty state would add a 0 to the set.
    const seen: unknown[] = [];
    model.on(() => seen.push(prompts(model).length));
    await held.release();
    await reading;
    expect([new Set(seen), shown(model)]).toEqual([new Set([1]), second]);

    const slow = await local.hold({ call: BUNDLE });
    await model.selectVariant(first);
    const again = model.reconcile();
    await slow.arrived();
    expect(await model.run("user", "Go on")).toBe(true);
    // The slow read is still held here, so the turn before "Go on" shows the chosen reply as
    // committed without waiting for that read.
    expect(model.rp.turns.at(-2)?.committedVariantId).toBe(first);
    await slow.release();
    await again;
    expect(prompts(model)).toEqual(["Hello", "Go on"]);
  });

  test("shows below its message, even if the answer lacks the message", async () => {
    // The real request is made, and only the message is taken out of its answer. Two rounds show
    // that each reply lands under its own words and not under the previous turn.
    const generate: RpBackend["generate"] = async (turn) => ({ ...(await backend.generate(turn)), userMessage: null });
    const model = await testModel({ ...backend, generate }, await newRp()).init();
    await model.run("user", "Hello");
    await model.run("user", "Come in");
    expect(model.rp.turns.slice(-2)).toMatchObject([
      { prompt: { content: "Hello" }, variants: [{}] },
      { prompt: { content: "Come in" }, variants: [{}] },
    ]);
  });

  test("is found in the story when its answer never comes", async () => {
    // The backend does store the reply, but the promise given to the model never settles, so only
    // a read of the story can end the request.
    const generate: RpBackend["generate"] = async (turn) => {
      await backend.generate(turn);
      return new Promise(() => {});
    };
    const model = await testModel({ ...backend, generate }, await newRp()).init();
    const sent = model.run("user", "Hello");
    // The read is repeated because the backend may still be writing when the first one arrives.
    // Once the reply is found, `sent` resolves and the active request is cleared.
    await expect.poll(() => model.reconcile().then(() => prompts(model))).toEqual(["Hello"]);
    expect([await sent, model.controller.active]).toEqual([true, null]);
  });

  test("whose answer was lost is found in the story, even if another tab has gone on in the meantime", async () => {
    const model = await opened();
    await model.run("user", "Hello");
    const other = await testModel(backend, model.activeId).init();
    await other.run("ai");
    await local.fault({ call: CHAT, delay: 300, ...LOST });
    const sending = model.run("user", "Come in");
    await model.refresh();
    // With the story unreadable as well, the model can't find out whether the lost answer was
    // stored, so the run ends as false. Once the story can be read again, Retry settles it and
    // "Come in" is there once.
    const offline = await local.fault({ call: BUNDLE, lasting: true, ...UNREACHED });
    expect(await sending).toBe(false);
    await offline.clear();
    expect(await model.retry()).toBe(true);
    expect(prompts(model)).toEqual(["Hello", "Come in"]);
  });

  test("isn't asked for if the story turns out to have turns that the member hasn't seen", async () => {
    const model = await opened();
    await (await testModel(backend, model.activeId).init()).run("user", "Said elsewhere");
    // This read isn't awaited on purpose: the message is sent while the unseen turn is still on
    // its way. The run is turned down, and Retry goes through once the member has the turn on the
    // page.
    const reading = model.refresh();
    expect(await model.run("user", "Hello")).toBe(false);
    expect(model.controller.state.error).toContain("has continued since you last saw it");
    await reading;
    expect(await model.retry()).toBe(true);
    expect(prompts(model)).toEqual(["Said elsewhere", "Hello"]);
  });

  test("isn't asked for twice if its page is reloaded before the answer comes", async () => {
    const tab = newTab();
    const model = await opened(tab);
    const reloaded = () => testModel(backend, model.activeId, tab).init();
    // The draft is persisted before the request starts, so that a model opened on the same tab
    // finds the words while the first page is still waiting.
    const say = (each: ConnectedRpModel, text: string) => {
      each.data.draft = text;
      each.persist();
      return each.run("user", text);
    };
    await local.fault({ call: CHAT, delay: 400 });
    const slow = say(model, "Hello");
    // The reload happens inside the 400 ms delay, so the new page knows of a request that nobody
    // has answered yet and warns instead of sending it again.
    const next = await reloaded();
    expect([next.data.draft, next.controller.state.error]).toEqual([
      "Hello",
      "A reply may still finish saving. Wait for the request to finish before retrying.",
    ]);
    // Both pages end up with the same single reply: "Hello" is in the story once, with one
    // variant, although the old page's request was running too.
    expect(await next.retry()).toBe(true);
    await slow;
    expect([next.data.draft, prompts(next)]).toEqual(["", ["Hello"]]);
    expect(next.controller.latest()?.variants).toHaveLength(1);

    await local.fault({ call: CHAT, ...LOST });
    const offline = await local.fault({ call: BUNDLE, lasting: true, ...UNREACHED });
    expect(await say(next, "Come in")).toBe(false);
    // Typed after "Come in" was sent and before anyone knows that it was stored. When the reload
    // finds "Come in" in the story, that beginning is cut off and "and sit." stays in the
    // composer.
    next.data.draft = "Come in and sit.";
    next.persist();
    await offline.clear();
    await (await testModel(backend, model.activeId).init()).run("ai");
    const last = await reloaded();
    expect([last.data.draft, last.controller.state.error]).toEqual(["and sit.", null]);
    // "Hello" also opens the story, but it belongs to a settled request, so it is sent as a new
    // message and appears a second time.
    expect(await say(last, "Hello")).toBe(true);
    expect(prompts(last)).toEqual(["Hello", "Come in", "Hello"]);
  });

  test("isn't asked for if the message begins with one that turns out to be stored already", async () => {
    const model = await opened();
    const say = (text: string) => {
      model.data.draft = text;
      return model.run("user", text);
    };
    await local.fault({ call: CHAT, breakAt: "reply" });
    // The message is stored and its reply isn't, but without a readable story the model can't know
    // that yet.
    const offline = await local.fault({ call: BUNDLE, lasting: true, ...UNREACHED });
    await say("Hello.");
    await offline.clear();
    // By now the story can be read and turns out to hold "Hello." already. Sending the longer text
    // would store that part twice, so the run stops and only "Anybody there?" is left to say.
    expect(await say("Hello. Anybody there?")).toBe(false);
    // Retry would send the whole text, with the part that is stored already.
    expect([prompts(model), model.data.draft, model.isReworded]).toEqual([["Hello."], "Anybody there?", true]);
  });

  test("that is still missing is asked for with the same request as its message", async () => {
    const tab = newTab();
    const model = await opened(tab);
    await local.fault({ call: CHAT, breakAt: "reply" });
    await model.run("user", "Hello");
    const reloaded = await testModel(backend, model.activeId, tab).init();
    const reply = reloaded.run(reloaded.freshReplyKind());
    // The message is in the story already, so the running request shows no words of its own.
    expect(reloaded.controller.active?.message).toBe("");
    expect(await reply).toBe(true);
    expect(reloaded.rp.turns.at(-1)).toMatchObject({ prompt: { content: "Hello" }, variants: [{}] });
    // The request id outlives the reload because both models share the tab's storage. The same id
    // ties the reply to the stored "Hello" instead of adding a turn.
    const ids = (await local.calls(CHAT)).map(({ body }) => recordOf(body).client_request_id);
    expect(ids.at(-1)).toBe(ids.at(-2));
  });

  test.each([
    ["broke off", 500],
    ["was refused", 422],
  ])(
    "is asked for by itself if its request %s after the message was stored, and can't be repeated",
    async (_how, status) => {
      // Keeps the error that the backend gave and changes only its status, so both rows fail at
      // the same point and differ in what the model is told.
      const broken = (failure: object) => Promise.reject(Object.assign(failure, { status }));
      let isFirst = true;
      const generate: RpBackend["generate"] = (turn) => {
        const writing = backend.generate(turn);
        const answer = isFirst ? writing.catch(broken) : writing;
        // The flag falls as soon as the first request has started, not when it fails, so later
        // requests keep their real answers.
        isFirst = false;
        return answer;
      };
      const model = await testModel({ ...backend, generate }, await newRp()).init();
      // The member is shared by the whole run, so this setting has to be put back to "known"
      // before other tests repeat a request.
      await local.settings({ repeatedKeys: "refused" }, member.email);
      await local.fault({ call: CHAT, breakAt: "reply" });
      // The first press stores "Hello" without a reply, the second repeats the same id and is
      // refused, and the third asks for the reply alone under a new id.
      const presses = [await model.run("user", "Hello"), await model.retry(), await model.retry()];
      await local.settings({ repeatedKeys: "known" }, member.email);
      expect(presses).toEqual([false, false, true]);
      expect(model.rp.turns.at(-1)).toMatchObject({ prompt: { content: "Hello" }, variants: [{}] });
    },
  );

  test.each([
    ["ai", false],
    ["regenerate", false],
    ["ai", true],
  ] as const)(
    "that broke off (%s) and can't be repeated is asked for with a new request, unless it has come after all: %s",
    async (kind, hasCome) => {
      const rpId = await newRp();
      await (await testModel(backend, rpId).init()).run("user", "Hello");
      let brokenOff = "";
      const generate: RpBackend["generate"] = async (turn) => {
        // The first id fails with 500 and its repeat with 409; any other id reaches the backend.
        // If the model kept using the first id, no press could succeed.
        if (brokenOff && turn.request_id !== brokenOff) return backend.generate(turn);
        const status = brokenOff ? 409 : 500;
        brokenOff = turn.request_id;
        throw Object.assign(new Error("Not this time."), { status });
      };
      const model = await testModel({ ...backend, generate }, rpId).init();
      expect([await model.run(kind), await model.retry()]).toEqual([false, false]);
      // Another tab stores a reply of the same kind before the third press. That press must then
      // return false instead of adding one more.
      if (hasCome) await (await testModel(backend, rpId).init()).run(kind);
      expect(await model.retry()).toBe(!hasCome);
    },
  );

  test("is confirmed even if the browser's storage refuses the draft, which is reported", async () => {
    const kept: boolean[] = [];
    const health = {
      turn: <Result>(_name: string, work: () => Result) => work(),
      // push returns the new length, which is at least 1, so this reports true to the model even
      // when the draft was refused. The real result is kept in the list for the test.
      draft: (work: () => boolean) => kept.push(work()) > 0,
    };
    const refusing = { ...memoryStore(), write: () => false, remove: () => false };
    const model = await testModel(backend, await newRp(), { storage: refusing, device: refusing, health }).init();
    model.data.draft = "Hello";
    model.persist();
    expect(kept.at(-1)).toBe(false);
    expect(await model.run("user", "Hello")).toBe(true);
    expect(await model.save()).toBe(true);
    // Nothing is left that could be lost.
    expect(kept.at(-1)).toBe(true);
  });

  test("can't be another one if the message has none yet: its first one is offered instead", async () => {
    const model = await opened();
    await model.run("user", "Hello");
    // Deleting from the reply's id on leaves the message above it, so the turn has words but no
    // reply. "ai" then fills that turn rather than starting another.
    await model.deleteFrom(shown(model) ?? "");
    expect(model.freshReplyKind()).toBe("ai");
    expect(await model.run("regenerate")).toBe(false);
    expect(model.controller.state.error).toBe("Choose an AI response before regenerating.");
    expect(await model.run("ai")).toBe(true);
    expect(model.rp.turns.at(-1)).toMatchObject({ prompt: { content: "Hello" }, variants: [{}] });
  });
});

describe("choosing among saved replies", () => {
  async function withThreeReplies() {
    const model = await opened();
    await model.run("user", "Hello");
    // Regenerating adds to the same turn, so the three replies are variants of one "Hello" in the
    // order they were made, the newest shown.
    for (const _ of ["second", "third"]) await model.run("regenerate");
    const [one = "", two = "", three = ""] = model.controller.latest()?.variants.map(({ id }) => id) ?? [];
    expect(shown(model)).toBe(three);
    return { model, one, two, three };
  }

  test("only the newest choice counts, and the story goes on from it", async () => {
    const { model, one, two } = await withThreeReplies();
    const held = await local.hold({ call: SELECT });
    // Neither choice is awaited. The page shows the second at once, while the backend hasn't
    // answered for the first.
    const choices = [model.selectVariant(one), model.selectVariant(two)];
    expect(shown(model)).toBe(two);
    const going = model.run("user", "Go on");
    await held.arrived();
    // The choice is still held, so the message must not have gone out: sent now, it could continue
    // the story from a reply that the member has left.
    expect(await local.calls("functions/zeduzururizi-chat").then((calls) => calls.at(-1)?.body)).not.toMatchObject({
      content: "Go on",
    });
    await held.release();
    await Promise.all(choices);
    expect(await going).toBe(true);
    expect(model.rp.turns.at(-2)?.committedVariantId).toBe(two);
  });

  test("after a failed choice the selected reply shows again, the next message isn't sent, and Retry repeats the choice", async () => {
    const { model, one, two, three } = await withThreeReplies();
    // A confirmed choice other than the newest reply tells the two fallbacks apart: after the
    // failure `two` has to return, not `three`.
    await model.selectVariant(two);
    await local.fault({ call: SELECT, ...UNREACHED });
    const choice = model.selectVariant(one);
    // The message is sent while the choice is still under way. It has to wait for the outcome and
    // stay unsent when the choice fails, as it was meant to follow `one`.
    expect(await model.run("user", "Go on")).toBe(false);
    await choice;
    expect(shown(model)).toBe(two);
    expect(model.controller.state.error).not.toBeNull();
    expect(prompts(model)).toEqual(["Hello"]);
    expect(await model.retry()).toBe(true);
    expect([shown(model), model.controller.state.error]).toEqual([one, null]);

    // This choice is stored although its answer is dropped, so it counts as made and leaves no
    // error.
    await local.fault({ call: SELECT, ...LOST });
    await model.selectVariant(three);
    expect([shown(model), model.controller.state.error]).toEqual([three, null]);
    await expect(model.selectVariant("elsewhere")).rejects.toThrow("The saved response is unavailable.");
  });
});

test("Retry doesn't repeat what no longer fits the story", async () => {
  const model = await opened();
  await model.run("user", "Hello");
  await model.run("regenerate");
  const [first = "", shownNow = ""] = model.controller.latest()?.variants.map(({ id }) => id) ?? [];
  const other = await testModel(backend, model.activeId).init();

  await local.fault({ call: SELECT, ...UNREACHED });
  await model.selectVariant(first);
  // The other tab continues from the reply it shows, which makes the choice of `first` one about
  // an earlier turn. Retry rejects, and `shownNow` stays committed.
  await other.run("ai");
  await model.refresh();
  await expect(model.retry()).rejects.toThrow("The story has continued since you last saw it.");
  expect([model.controller.state.error, model.rp.turns.at(-2)?.committedVariantId]).toEqual([null, shownNow]);

  await local.fault({ call: CHAT, ...UNREACHED });
  expect(await model.run("regenerate")).toBe(false);
  await other.deleteFrom(other.rp.turns.at(-1)?.id ?? "");
  // With the AI turn gone and the reply deleted too, "Hello" has no reply left that another could
  // be an alternative to.
  await other.deleteFrom(shownNow);
  // The first press returns false, since the story has changed under the failed request. The
  // second gives "Hello" its reply, and [{}] matches only if there is exactly one.
  expect(await model.retry()).toBe(false);
  expect(await model.retry()).toBe(true);
  expect(model.rp.turns.at(-1)).toMatchObject({ prompt: { content: "Hello" }, variants: [{}] });
});

test("Retry repeats an edit or a deletion that failed, and one whose answer was lost counts as done", async () => {
  const model = await opened();
  await model.run("user", "Hello");
  const edit = "rpc/zeduzururizi_edit_from_here_app_v1";
  await local.fault({ call: edit, ...UNREACHED });
  expect(await model.controller.editLatestUser("Good evening")).toBe(false);
  expect(prompts(model)).toEqual(["Hello"]);
  expect(await model.retry()).toBe(true);
  expect(prompts(model)).toEqual(["Good evening"]);
  // The edit is stored and only its answer is lost, so it returns true at once and needs no Retry.
  await local.fault({ call: edit, ...LOST });
  expect(await model.controller.editLatestUser("Good night")).toBe(true);

  const id = model.controller.latest()?.prompt?.id ?? "";
  await local.fault({ call: "rpc/zeduzururizi_delete_from_here", ...UNREACHED });
  // A failed deletion rejects, whereas a failed edit above returns false; in both cases Retry has
  // the action to repeat.
  await expect(model.deleteFrom(id)).rejects.toThrow();
  expect(await model.retry()).toBe(true);
  expect([prompts(model), model.controller.state.error]).toEqual([[], null]);
});

describe("Retry, after the story has gone on elsewhere,", () => {
  const EDIT = "rpc/zeduzururizi_edit_from_here_app_v1";
  const DELETE = "rpc/zeduzururizi_delete_from_here";
  const latestId = (model: ConnectedRpModel) => model.controller.latest()?.prompt?.id ?? "";
  // The rejection is swallowed because the failure is meant to happen; `failed` checks the error
  // on the controller instead.
  const remove = (model: ConnectedRpModel) =>
    model.deleteFrom(latestId(model), latestTurnIds(model.rp.turns)).catch(() => {});
  const edit = (model: ConnectedRpModel) => model.controller.editLatestUser("Much too much");
  const choose = async (model: ConnectedRpModel) =>
    model.selectVariant(model.controller.latest()?.variants[0]?.id ?? "");

  async function failed(call: string, work: (model: ConnectedRpModel) => Promise<unknown>) {
    const model = await opened();
    for (const text of ["Hello", "Too much"]) await model.run("user", text);
    // The second reply gives `choose` something to change to: the newest one is shown, and it
    // picks the first.
    await model.run("regenerate");
    // The other tab opens before the failure, so it starts from the same story and can change it
    // afterwards.
    const other = await testModel(backend, model.activeId).init();
    await local.fault({ call, ...UNREACHED });
    await work(model);
    expect(model.controller.state.error).not.toBeNull();
    return { model, other };
  }

  test.each([
    ["a deletion", DELETE, remove],
    ["an edit", EDIT, edit],
    ["a choice", SELECT, choose],
  ])("says so instead of repeating %s", async (_case, call, work) => {
    const { model, other } = await failed(call, work);
    await other.run("user", "Said elsewhere");
    // The count of calls is taken before Retry and must be the same after it, which shows that the
    // old action was not sent again, while the prompts show that the story was read.
    const asked = (await local.calls(call)).length;
    await expect(model.retry()).rejects.toThrow("The story has continued since you last saw it.");
    expect((await local.calls(call)).length).toBe(asked);
    expect([prompts(model), model.controller.state.error]).toEqual([["Hello", "Too much", "Said elsewhere"], null]);
  });

  test("counts a deletion as done that was made there, too", async () => {
    const { model, other } = await failed(DELETE, remove);
    await remove(other);
    await other.run("user", "Said elsewhere");
    // The story has gone on here as well, but the message to be deleted is already gone, so the
    // aim is reached and Retry returns true instead of rejecting.
    expect(await model.retry()).toBe(true);
    expect([prompts(model), model.controller.state.error]).toEqual([["Hello", "Said elsewhere"], null]);
  });
});

test.each(["here", "elsewhere"])(
  "a message that is deleted %s while it waits for its reply isn't sent again",
  async (where) => {
    const tab = newTab();
    const model = await opened(tab);
    await model.run("user", "Hello");
    await local.fault({ call: CHAT, breakAt: "reply" });
    expect(await model.run("user", "Too much")).toBe(false);
    const deleting = where === "here" ? model : await testModel(backend, model.activeId).init();
    await deleting.deleteFrom(deleting.controller.latest()?.prompt?.id ?? "");
    await model.refresh();
    // The reload reads the same tab storage, so it shows that the waiting request was dropped
    // there too. If it were kept, the deleted words could come back as a draft or be sent again.
    const reloaded = await testModel(backend, model.activeId, tab).init();
    for (const each of [model, reloaded]) {
      expect([each.controller.state.error, each.data.draft, prompts(each)]).toEqual([null, "", ["Hello"]]);
    }
  },
);

test("a message that is sent during a deletion is stored after it, and stays", async () => {
  const model = await opened();
  for (const text of ["Hello", "Too much"]) await model.run("user", text);
  // Lets the read after the last reply finish first, so that the hold below doesn't catch that
  // one.
  await readBehind(model);
  const held = await local.hold({ call: BUNDLE });
  const cut = model.deleteFrom(model.controller.latest()?.prompt?.id ?? "", latestTurnIds(model.rp.turns));
  // Started before the deletion is done. If the message were stored first, a deletion from "Too
  // much" onwards would take it away as well.
  const said = model.run("user", "Something else");
  await held.arrived();
  await held.release();
  expect([await cut, await said]).toEqual([true, true]);
  await readBehind(model);
  expect(prompts(model)).toEqual(["Hello", "Something else"]);
});

describe("another RP", () => {
  test("opens only when it has been read, with its own draft and without the first one's changes", async () => {
    const model = await opened();
    const [first, second] = [model.activeId, await newRp()];
    model.data.draft = "for the first";
    model.persist();
    // The fault hits one read only: the first attempt to open the second RP fails and leaves the
    // first one in place, and the next attempt can succeed.
    await local.fault({ call: BUNDLE, ...UNREACHED });
    await expect(model.open(second)).rejects.toThrow();
    expect(model.activeId).toBe(first);

    const held = await local.hold({ call: BUNDLE });
    const opening = model.open(second);
    await held.arrived();
    // Changed and saved while the second RP is still being read, so the notes belong to the first.
    // Nothing may be saved under the second id, and they have to be there when the first is opened
    // again.
    model.data.sceneNotes = "of the first";
    const saving = model.save();
    await held.release();
    await Promise.all([opening, saving]);
    expect([model.activeId, model.data.sceneNotes, model.data.draft]).toEqual([second, "", ""]);
    await model.save();
    const saved = await local.calls("functions/zeduzururizi-core/save_state");
    expect(saved.filter(({ body }) => recordOf(body).rp_id === second)).toEqual([]);
    await model.open(first);
    expect([model.data.sceneNotes, model.data.draft]).toEqual(["of the first", "for the first"]);
  });

  test("a copy ends with the same reply, and isn't made twice when it can't be opened at first", async () => {
    const model = await opened();
    const original = model.activeId;
    await model.run("user", "Hello");
    // Compares the words of each turn and of the reply it shows, not their ids, so a copy that
    // ended on another variant would differ.
    const shownTurns = () => model.rp.turns.map((turn) => [turn.prompt?.content, displayedVariant(turn)?.content]);
    const before = shownTurns();
    // Without this wait the read left over from the reply could use up the single fault that is
    // meant for opening the copy.
    await readBehind(model);
    await local.fault({ call: BUNDLE, ...UNREACHED });
    await expect(model.clone()).rejects.toThrow();
    // The first call made the copy and failed at opening it. This one has to open that same copy,
    // or the query below would find two.
    await model.clone();
    expect(model.activeId).not.toBe(original);
    expect(shownTurns()).toEqual(before);
    // The query covers all RPs in the local database, so the count of one relies on no other test
    // here making a copy.
    expect(await local.sql("select id from rps where title like '%(copy)'")).toHaveLength(1);
    // Deleting from the first turn on empties the story, which leaves no message for a copy to end
    // with.
    await model.deleteFrom(model.rp.turns[0]?.id ?? "");
    await expect(model.clone()).rejects.toThrow("Choose a saved story message.");
  });
});

test("autofill reads the section again, and says when there is nothing new", async () => {
  const received: string[] = [];
  const model = await testModel(backend, await newRp(), { onJob: (message) => received.push(message) }).init();
  await model.run("user", "Hello");
  // Not awaited, so that the next call meets a running job. It is answered at once with `pending`
  // and starts no second one.
  const running = model.rebuild("memories");
  expect(await model.rebuild("bible")).toEqual({ pending: true, message: "Autofill is already running." });
  expect(await running).toEqual({ completed: true, message: "Autofill completed." });
  expect(model.data.memories).toMatchObject([{ source: "automatic", sourceVariantId: shown(model) }]);
  expect(received).toContain("Autofill processing · 50%…");
  await model.rebuild("bible", String(categoryIndex("secrets_knowledge")));
  expect(model.data.bible[categoryIndex("secrets_knowledge")]?.at(-1)).toMatchObject({
    source: "automatic",
    sourceVariantId: shown(model),
  });
  // The first pass fills the scene from the story. Nothing has been said since, so the second
  // finds no change and reports that instead of a refresh.
  expect((await model.rebuild("scene")).message).toBe("Autofill completed. Saved section refreshed.");
  expect((await model.rebuild("scene")).message).toBe(
    "No supported changes found. Saved details and locks were preserved.",
  );
});
