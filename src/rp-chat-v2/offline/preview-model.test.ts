/*
 * Drives the whole model through an in-memory store and a fake clock. A test usually sets `fault`,
 * starts a step, lets `finish` move the clock until the step has ended, and then compares the
 * turns with the member's `data`. A second `opened` with the same store plays the next page; one
 * with a new store plays another browser.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { memoryStore } from "../../kit/memory-store";
import type { Store } from "../../kit/storage";
import { categoryIndex } from "../model/categories";
import { currentPersona } from "../model/persona";
import { createBackup } from "./backup";
import { PreviewModel } from "./preview-model";
import { PREVIEW_STORE } from "./preview-store";
import { readStoryData } from "./story-records";

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

async function opened(device: Store = memoryStore()) {
  const model = new PreviewModel(device);
  // Replies come without a delay here; `finish` still has to move the clock for the timers that
  // remain.
  model.delay = 0;
  return model.init();
}

/**
 * The empty `catch` keeps a rejection from counting as unhandled while the clock moves; the caller
 * still gets it from `work`. The 7000 ms go beyond the 4000 ms that `OfflinePlay` allows for a
 * reply.
 */
async function finish<Result>(work: Promise<Result>): Promise<Result> {
  work.catch(() => {});
  await vi.advanceTimersByTimeAsync(7000);
  return work;
}

/**
 * A turn that the member didn't open has no prompt and shows up as null.
 */
const says = (model: PreviewModel) => model.rp.turns.map(({ prompt }) => prompt?.content ?? null);
const corin = { id: "corin", present: false };

test("the next page continues where the last one ended", async () => {
  const device = memoryStore();
  const model = await opened(device);
  expect(model.data.memories.map(({ source }) => source)).toEqual(["manual", "automatic"]);
  await model.selectVariant("preview-glasshouse:alternative:quiet");
  await model.change((data) => {
    data.draft = "Half a sen";
    data.formDrafts.scene = { title: "Typed" };
  });
  // The fault belongs to this model alone and isn't stored, so the next page starts with "none".
  model.fault = "error";
  const next = await opened(device);
  expect(next.data).toEqual(model.data);
  expect(next.controller.latest()?.displayedVariantId).toBe("preview-glasshouse:alternative:quiet");
  expect(next.fault).toBe("none");
  expect(await finish(next.run("regenerate"))).toBe(true);
  expect(next.controller.latest()?.displayedVariantId).toBe("mock-variant:101");
  // Broken JSON in the store must not keep a page from opening.
  device.write(PREVIEW_STORE, "{");
  expect((await opened(device)).data.title).toBe("The Glasshouse Accord");
});

test("a persona keeps the details that an earlier version of the app has stored", () => {
  const wren = { id: "wren", name: "Wren", role: "Courier" };
  expect(currentPersona(readStoryData({ persona: wren }))).toEqual(wren);
});

test("a character who arrives in a reply is present once it is committed, and no longer once it is deleted", async () => {
  const model = await opened();
  model.data.commands = [{ id: "c", text: "Slowly.", kind: "ooc" }];
  model.data.draft = "Who is that?";
  // A fault serves for one reply: `#write` sets it back to "none", so the retry below succeeds
  // without further setup.
  model.fault = "error";
  expect(await finish(model.run("user", "Who is that?"))).toBe(false);
  // The direction and the draft outlast the failure, since `OfflinePlay` lets go of them only when
  // a reply has succeeded.
  expect([model.controller.state.error, model.data.commands.length, model.data.draft]).toEqual([
    "Mock service unavailable. Your previous reply is safe.",
    1,
    "Who is that?",
  ]);
  expect(await finish(model.retry())).toBe(true);
  expect([model.data.commands, model.data.draft, model.present(corin)]).toEqual([[], "", false]);

  const arrival = model.rp.turns.at(-1)?.displayedVariantId ?? "";
  // Going on commits the reply with the arrival, and from then on its facts count.
  expect(await finish(model.run("ai"))).toBe(true);
  expect(model.present(corin)).toBe(true);
  const rowsOfArrival = () => model.data.memories.filter(({ sourceVariantId }) => sourceVariantId === arrival).length;
  expect([rowsOfArrival(), model.data.activity[0]]).toMatchObject([
    1,
    { type: "On Scene updated", actor: "AI", after: true },
  ]);

  // Both rows come from the same reply, but the second has a locked field. When the reply is
  // deleted, the first goes with it and the second stays.
  const told = { id: "g", title: "Corin", text: "", source: "automatic" as const, sourceVariantId: arrival };
  model.data.bible[0] = [told, { ...told, id: "p", lockedFields: ["title"] }];
  await finish(model.deleteFrom(arrival));
  expect([rowsOfArrival(), model.present(corin), model.data.activity[0]?.status]).toEqual([0, false, "source-removed"]);
  expect(model.data.bible[0]?.map(({ id }) => id)).toEqual(["p"]);
  // The turn has lost its reply, so there is nothing to commit before a new message. Asking for
  // another reply to the same turn still works.
  await expect(finish(model.run("user", "Hello?"))).rejects.toThrow("Choose a valid current candidate");
  expect(await finish(model.run("regenerate"))).toBe(true);
});

test("a message after a committed reply gets a turn of its own, and only one", async () => {
  const model = await opened();
  // This leaves one turn that ends with a committed reply, the case in which `run` opens a turn
  // before it asks for the reply.
  await finish(model.deleteFrom("preview-glasshouse:user:2"));
  expect(says(model)).toEqual([null]);
  model.data.draft = "Anybody?";
  model.fault = "error";
  expect(await finish(model.run("user", "Anybody?"))).toBe(false);
  // The message is still in the composer, and the member sends it again.
  const sending = model.run("user", "Anybody?");
  // The second call is refused while the first is under way. The first finds its words in the
  // unanswered turn and asks for a reply there, so the list ends with one "Anybody?" and not two.
  await expect(model.run("user", "Anybody?")).rejects.toThrow("Request already active");
  expect(await finish(sending)).toBe(true);
  expect([says(model), model.data.draft]).toEqual([[null, "Anybody?"], ""]);
});

test("a deleted automatic row isn't written again in its list, but in others it is", async () => {
  const model = await opened();
  const automatic = model.data.memories.at(-1);
  await model.change((data) => {
    // The entry names the list, the reply and the key, so it bars the row from `memories` while
    // the bible may still get it.
    data.suppressed = [`memories:${automatic?.sourceVariantId}:${automatic?.key}`];
    data.memories = data.memories.slice(0, 1);
  });
  // A category may be given by its index or by its name. Rebuilding this one must leave the
  // timeline empty.
  await model.rebuild("bible", String(categoryIndex("groups_factions")));
  expect(model.data.bible[categoryIndex("story_timeline")]).toEqual([]);
  await model.rebuild("bible", "story_timeline");
  await model.rebuild("bible");
  // The timeline has been rebuilt twice by now, and still holds a single row.
  expect([model.data.memories.length, model.data.bible[categoryIndex("story_timeline")]]).toMatchObject([
    1,
    [{ text: "Evening" }],
  ]);
});

test("a corrected time counts until a later reply names another one", async () => {
  const model = await opened();
  model.set("date", { phase: "Noon", manualPhase: true, manualAfterTurns: 1 });
  expect(model.phase()).toBe("Noon");
  model.data.fixtureIndex = 2;
  // It takes two runs: the first brings a reply, and the second commits it so that its time
  // counts.
  for (const _turn of [1, 2]) await finish(model.run("ai"));
  expect(model.phase()).toBe("Early morning");
});

test("copies and restored backups leave the original as it is", async () => {
  const model = await opened();
  const { activeId } = model;
  await finish(model.run("ai"));
  const backup = model.exportBackup();
  // Turn 0 is the last one copied, so the copy holds a single turn.
  await model.clone(0);
  expect([model.data.title, says(model)]).toEqual(["The Glasshouse Accord · copy", [null]]);
  expect(await finish(model.run("user", "Again."))).toBe(true);
  expect(model.meta.get(activeId)?.title).toBe("The Glasshouse Accord");

  // Another browser begins to number its replies with the same number.
  const elsewhere = await opened();
  const id = await elsewhere.restoreBackup(backup);
  expect([elsewhere.activeId, elsewhere.data.title]).toEqual([id, "The Glasshouse Accord · restored"]);
  // These replies come from a fresh server, and must not take the place of restored ones that bear
  // the same ids.
  for (const kind of ["regenerate", "ai", "regenerate"] as const) expect(await finish(elsewhere.run(kind))).toBe(true);
  expect(elsewhere.exportBackup().rp.turns.slice(0, 2)).toEqual(backup.rp.turns.slice(0, 2));
  // The document is refused before any story is put on the shelf, so the active one doesn't
  // change.
  await expect(elsewhere.restoreBackup({})).rejects.toThrow("Choose a REROZORA RP backup");
  expect(elsewhere.activeId).toBe(id);
  expect(createBackup(elsewhere.rp, elsewhere.data).version).toBe(1);
});

test("an unanswered message is never lost, and never sent twice", async () => {
  const model = await opened();
  await finish(model.deleteFrom(model.rp.turns[1]?.prompt?.id ?? ""));
  const fail = async (words: string) => {
    model.data.draft = words;
    model.fault = "error";
    expect(await finish(model.run("user", words))).toBe(false);
  };
  await fail("Who is there?");
  const original = model.activeId;
  await model.clone();
  // The copy takes the unanswered message along as a turn, but its composer starts empty.
  expect([says(model), model.data.draft]).toEqual([[null, "Who is there?"], ""]);
  await model.open(original);
  expect(model.data.draft).toBe("Who is there?");
  // The edit replaces the sent words in the story, so the composer lets go of the old ones.
  expect(await finish(model.editLatest("user", "Who’s there?"))).toBe(true);
  expect(model.data.draft).toBe("");

  await finish(model.deleteFrom(model.rp.turns[1]?.prompt?.id ?? ""));
  await fail("Precious words");
  // Deleting does the opposite: the turn goes, the words stay in the composer, and the reply that
  // follows has no prompt.
  await finish(model.deleteFrom(model.rp.turns[1]?.prompt?.id ?? ""));
  expect(await finish(model.run("ai"))).toBe(true);
  expect([says(model), model.data.draft]).toEqual([[null, null], "Precious words"]);
});

test("a full device first drops answers that aren't needed; then the member is told, and the story goes on in memory", async () => {
  const sized = memoryStore();
  const long = "word ".repeat(400);
  const first = await opened(sized);
  for (const _turn of [1, 2, 3]) await finish(first.run("user", long));
  // Keys count towards the size as well as texts. The next store gets 500 characters more than
  // this, too few for another message of 2000.
  const used = Object.entries(sized.all()).reduce((total, [key, text]) => total + key.length + text.length, 0);

  const model = await opened(memoryStore(sized.all(), used + 500));
  expect(await finish(model.run("user", long))).toBe(true);
  expect(model.isSaved).toBe(true);
  expect(model.server.receipts.size).toBeLessThan(first.server.receipts.size);
  let told = 0;
  // The limit of 20 ends the loop if the store never fills up; the next check would then fail, as
  // `change` would answer "saved".
  for (told = 0; model.isSaved && told < 20; told += 1) expect(await finish(model.run("user", long))).toBe(true);
  // Pushing nothing leaves the data as it is, yet the answer is "later", because it tells of the
  // whole store and not of this change.
  expect(await model.change((data) => void data.commands.push())).toBe("later");
  await expect(model.save()).rejects.toThrow("This browser is out of space.");
  // Two turns from the sample, three from the first page and one from before the loop make six;
  // each round adds one more.
  expect(says(model)).toHaveLength(6 + told);
});
