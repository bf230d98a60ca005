/*
 * Runs the story model against a fake service and checks what is stored, shown and kept on the
 * device after saves, lost answers, refusals and changes from elsewhere. Tests change `model.data`
 * and call `save`, or use `model.change`, which does both and undoes a refused change. Writing
 * into `stored` plays another device that has saved. `trouble` disturbs the next call of a name:
 * `before` it reaches the service, or `after` it was carried out, so that just the answer is lost.
 * `reopened` opens a further page on the same service and stores, so it can take over what an
 * earlier page left unsaved.
 */
import { describe, expect, test, vi } from "vitest";
import { noOtherPages, tabsOfOneBrowser } from "../../kit/fake-page-locks";
import { memoryStore } from "../../kit/memory-store";
import type { PageLocks } from "../../kit/page-locks";
import { type Fields, recordOf, recordsOf } from "../../kit/read";
import { categoryIndex } from "./categories";
import { fakeService } from "./fake-service";
import { playPersona } from "./names";
import { currentPersona } from "./persona";
import type { BibleEntry, MemoryRecord } from "./story-data";
import { testBackend, testModel } from "./test-model";
import { CONFLICTS_DRAFT } from "./text-conflicts";

const RP = "11111111-1111-4111-8111-111111111111";
const LOCATIONS = categoryIndex("locations");

/**
 * `device` outlasts a tab, `storage` belongs to the tab. Tests pass their own when they look into
 * them or need a second page with an empty one.
 */
async function opened(
  state: Record<string, Fields> = {},
  device = memoryStore(),
  storage = memoryStore(),
  page: PageLocks = noOtherPages,
) {
  const service = fakeService(state);
  // Shares the service and both stores with the first model. With `noOtherPages`, the page before
  // it counts as closed, and its unsaved changes are taken over.
  const reopened = (member = "member", pages: PageLocks = noOtherPages) =>
    testModel(testBackend(member, { edge: service.edge, rpc: async () => null }), RP, {
      device,
      storage,
      pages,
    }).init();
  const model = await reopened("member", page);
  // Drops the calls that opening has made, so tests count from here. A later `reopened` adds its
  // own read to the same list.
  service.calls.length = 0;
  return { model, reopened, ...service };
}

/**
 * The id begins with `new ` until the memory is stored; then the model shows the id that the
 * service gave it. The service keeps `text` as `what_happened`.
 */
const memory = (title: string): MemoryRecord => ({
  ...{ id: `new ${title}`, title, text: "", source: "manual", archived: false, isPrivate: false },
  ...{ whoRemembers: [], participants: [], lockedFields: [] },
});

test("a save sends each change once, and reads the RP first only if another device may have changed the same", async () => {
  const { model, calls } = await opened();
  // Nothing has changed yet, so this save must leave no trace in `calls`.
  await model.save();
  model.data.memories.push(memory("one"));
  const first = model.save();
  // The second save starts while the first is under way. It must wait and then find nothing to do,
  // or the memory would be added twice.
  await Promise.all([first, model.save()]);
  for (const row of model.data.memories) row.text = "They met.";
  await model.save();
  // A new memory can't have been changed elsewhere, so it is added without a read. Its update
  // replaces something stored and needs one.
  expect(calls).toEqual(["add_memory", "get_rp_bundle", "update_memory"]);
  model.data.sceneNotes = "Rain.";
  model.data.relationships.push({ id: "r", a: "1", b: "2" });
  await model.save();
  // Two documents are replaced, but one read before them serves both.
  expect(calls.slice(3)).toEqual(["get_rp_bundle", "save_state scene", "save_state relationship"]);
});

test("a change that another device overwrites unseen is saved again, but not one that it changes or deletes on purpose", async () => {
  const [hall, attic] = ["Hall", "Attic"].map((title) => ({ id: title, title, description: "" }));
  const { model, stored } = await opened({ world_bible: { locations: [hall, attic] }, scene: { notes: "Dry." } });
  const places = () => recordsOf(stored.state.world_bible?.locations);
  await model.change((data) => {
    data.sceneNotes = "Rain.";
    const [first] = data.bible[LOCATIONS] ?? [];
    if (first) first.text = "Burnt.";
    data.bible[LOCATIONS]?.push({ id: "Cellar", title: "Cellar", text: "", source: "manual", lockedFields: ["name"] });
  });
  expect(places()).toHaveLength(3);
  const learned = { id: "Learned", title: "Learned", description: "" };
  // The old rows come back without "Burnt." and without the cellar, as if written by a device that
  // hadn't seen them, so both are saved again. `Snow.` is neither the old `Dry.` nor the `Rain.`
  // that was sent, so somebody chose it and it stays.
  stored.state.world_bible = { locations: [hall, attic, learned] };
  stored.state.scene = { notes: "Snow." };
  await model.refresh();
  await model.save();
  expect(places().map(({ id, description }) => [id, description])).toEqual([
    ["Hall", "Burnt."],
    ["Attic", ""],
    ["Learned", ""],
    ["Cellar", ""],
  ]);
  expect(stored.state.scene).toMatchObject({ notes: "Snow." });

  // "Learned" didn't come from this device. Its absence is a deletion by others, which leaves
  // nothing to send.
  stored.state.world_bible = { locations: places().filter(({ id }) => id !== "Learned") };
  await model.refresh();
  expect([model.isSaved, places().length]).toEqual([true, 3]);
});

test.each([
  ["", () => {}],
  [", even if the service rewrites the document in the meantime", (document: Fields) => delete document.last_saves],
])("an entry that another device deletes right after it was saved stays deleted%s", async (_case, writeAnew) => {
  const { model, reopened, stored } = await opened();
  const other = await reopened();
  await model.change(
    ({ bible }) => void bible[LOCATIONS]?.push({ id: "Cellar", title: "Cellar", text: "", source: "manual" }),
  );
  // In the second case `last_saves` is gone from the document before the other device reads it, so
  // the deletion must be told from an overwrite even then.
  writeAnew(recordOf(stored.state.world_bible));
  // The other device must have read the cellar first. An entry that it doesn't know can't be
  // deleted by leaving it out.
  await other.refresh();
  await other.change(({ bible }) => void bible[LOCATIONS]?.pop());
  await model.refresh();
  // If the missing cellar were taken for an overwritten save, this would store it again.
  await model.save();
  expect(stored.state.world_bible?.locations).toEqual([]);
});

test("a change that another device undoes later stays undone, even if this device's clock was set back", async () => {
  const { model, stored } = await opened();
  await model.change(({ memories }) => void memories.push(memory("one")));
  await model.change(({ memories }) => Object.assign(memories[0] ?? {}, { text: "They met." }));
  // Puts the clock back by 3,600,000 ms, one hour, so the save seems to lie ahead of the read. The
  // empty text must still count as undone later, not as overwritten. `finally` restores the clock
  // even if the read fails, as the mock would reach into other tests.
  const clock = vi.spyOn(Date, "now").mockReturnValue(Date.now() - 3_600_000);
  Object.assign(stored.memories[0] ?? {}, { what_happened: "" });
  await model.refresh().finally(() => clock.mockRestore());
  expect([model.data.memories[0]?.text, model.isSaved]).toEqual(["", true]);
});

test("a title and a setting that another device changes back right after the save aren't saved again", async () => {
  const { model, reopened } = await opened();
  const other = await reopened();
  const choose = (title: string, pov: string) => (data: typeof model.data) => {
    data.title = title;
    data.settings.pov = pov;
  };
  await model.change(choose("The pier", "Omniscient"));
  // This read makes the difference. The other device goes back to the values from before the save,
  // which looks like an overwrite, but it has seen "The pier" and decides against it.
  await other.refresh();
  await other.change(choose("Skerry", "My POV"));
  await model.refresh();
  expect([model.data.title, model.data.settings.pov, model.isSaved]).toEqual(["Skerry", "My POV", true]);
});

test("a row that comes back unchanged right after it was deleted is deleted again, but not one with new words", async () => {
  const pair = { id: "r", a: "1", b: "2", trust: "Growing" };
  // The text is the `trust` with which the row comes back, the number how many rows are left in
  // the end.
  for (const [trust, left] of [
    ["Growing", 0],
    ["Shaken", 1],
  ]) {
    const { model, stored } = await opened({ relationship: { items: [pair] } });
    await model.change((data) => (data.relationships = []));
    // With the same words, the row comes from a device that didn't know of the deletion. With
    // `Shaken`, somebody has worked on it, and deleting it would lose their text.
    stored.state.relationship = { items: [{ ...pair, trust }] };
    await model.refresh();
    await model.save();
    // `left` is typed as a text or a number, because the pairs above mix both.
    expect(stored.state.relationship.items).toHaveLength(Number(left));
  }
});

test("the second of two quick changes is saved again if another device brings back the first one", async () => {
  const { model, stored } = await opened({ scene: { notes: "Dry." } });
  for (const notes of ["Rain.", "Snow."]) await model.change((data) => Object.assign(data, { sceneNotes: notes }));
  // `Rain.` is older than `Snow.` but is not the text from before the two changes. The model must
  // remember more than its last save to see that nothing new has been written.
  stored.state.scene = { notes: "Rain." };
  await model.refresh();
  await model.save();
  expect(stored.state.scene).toMatchObject({ notes: "Snow." });
});

test("if another device replaces a text while the member goes on writing it, they are asked which one to keep", async () => {
  const { model, stored } = await opened({ scene: { notes: "Dry." } });
  await model.change((data) => Object.assign(data, { sceneNotes: "Rain." }));
  stored.state.scene = { notes: "A clear sky." };
  // The field now differs from the saved `Rain.`, and so does the server's text. Neither follows
  // from the other, so the server's stays in the story and the typed one waits as a draft.
  model.data.sceneNotes = "Rain, then snow.";
  await model.refresh();
  expect(Object.values(model.data.formDrafts[CONFLICTS_DRAFT] ?? {})).toEqual(["Rain, then snow."]);
});

test("a record that comes back with its fields in another order isn't saved again", async () => {
  const { model } = await opened();
  await model.change((data) =>
    Object.assign(data, { date: { era: "Spring 1023", mode: "Custom calendar", phase: "" } }),
  );
  // The date may come back with `era`, `mode` and `phase` in another order. A comparison that
  // minds the order would find a change and save it again after each read.
  await model.refresh();
  expect(model.isSaved).toBe(true);
});

test("a change that is overwritten each time is saved again only a few times", async () => {
  const { model, stored, calls } = await opened({ scene: { notes: "Dry." } });
  const saves = () => calls.filter((call) => call === "save_state scene").length;
  for (const notes of ["Rain.", "Snow."]) {
    await model.change((data) => Object.assign(data, { sceneNotes: notes }));
    // Two devices that keep overwriting each other would otherwise save without end.
    for (let read = 0; read < 6; read += 1) {
      stored.state.scene = { notes: "Dry." };
      await model.refresh();
      await model.save();
    }
    expect([model.isSaved, model.data.sceneNotes]).toEqual([true, "Dry."]);
  }
  // Two of the 8 saves come from the changes themselves. That leaves 6 repeats in 12 rounds; after
  // them the model accepts the server's `Dry.`.
  expect(saves()).toBe(8);
});

describe("a text that the member goes on writing after a save stays in its field", () => {
  const write = (notes: string) => (data: object) => Object.assign(data, { sceneNotes: notes });
  const begun = async () => opened({ scene: { notes: "Rain at dusk." } });

  test.each(["read", "saved"])("when it is %s after another device has brought back the older text", async (next) => {
    const { model, stored } = await begun();
    await model.change(write("Rain all night."));
    stored.state.scene = { notes: "Rain at dusk." };
    // In one case the new text is merely typed when the story is read, in the other it is saved
    // itself and meets the old text on the way.
    if (next === "read") write("Rain, then snow.")(model.data);
    await (next === "read" ? model.refresh() : model.change(write("Rain, then snow.")));
    // An empty `formDrafts` means that the member wasn't asked. The server's text is the one from
    // before the save, so it is no rival to what they are writing.
    expect([model.data.sceneNotes, model.data.formDrafts]).toEqual(["Rain, then snow.", {}]);
  });

  test("when the answer to the save was lost", async () => {
    const { model, trouble } = await begun();
    // The service stores "Rain all night." but its answer is lost. On the next read the model
    // meets its own text and must not take it for somebody else's.
    trouble.set("save_state", "after");
    await model.change(write("Rain all night."));
    write("Rain, then snow.")(model.data);
    await model.refresh();
    expect([model.data.sceneNotes, model.data.formDrafts]).toEqual(["Rain, then snow.", {}]);
  });
});

test.each([
  ["is behind the end of the service's list is changed there", 1000, ["add_memory", "update_memory"]],
  ["another device has deleted is added again", 2, ["add_memory", "add_memory"]],
])("a memory is added once, and one that %s", async (_where, others, writes) => {
  const { model, stored, calls } = await opened();
  await model.change(({ memories }) => memories.push(memory("one")));
  const [added] = model.data.memories;
  const all = stored.memories;
  // A list of 1000 may have been cut off at its end, so a memory that isn't in it may still exist.
  // A list of 2 is complete, and a memory that is missing there was deleted.
  stored.memories = Array.from({ length: others }, (_, at) => ({ id: `m${at}`, title: "Calm" }));
  await model.refresh();
  await model.save();
  // Puts the memory behind the other 1000, where the read doesn't show it but an update by its id
  // still finds it.
  if (others === 1000) stored.memories.push(...all);
  // `added` brings the id from the service, which the editor goes on using although the memory may
  // have left the list.
  const shown = { ...memory("one"), ...added, text: "They met." };
  // Its editor is still open, and saves it.
  await model.change(({ memories }) => memories.push(shown));
  expect(calls.filter((call) => call.endsWith("_memory"))).toEqual(writes);
  expect(stored.memories.slice(others)).toMatchObject([{ title: "one", what_happened: "They met." }]);
});

test("a closed page's change reaches its memory, even if that is behind the end of the service's list", async () => {
  const { model, reopened, stored, trouble } = await opened();
  await model.change(({ memories }) => memories.push(memory("one")));
  stored.memories.unshift(...Array.from({ length: 1000 }, (_, at) => ({ id: `m${at}`, title: "Calm" })));
  // The save needs a read before it may replace the memory. As that fails, the new text stays on
  // the device for the next page.
  trouble.set("get_rp_bundle", "before");
  await model.change(({ memories }) => Object.assign(memories[0] ?? {}, { text: "They met." }));
  // The new page reads a list that ends before the memory. It has to send the kept change all the
  // same and must not drop it with the row.
  await (await reopened()).save();
  expect(stored.memories.slice(1000)).toMatchObject([{ title: "one", what_happened: "They met." }]);
});

test("after a failure, the next save sends only what is missing, and nothing twice", async () => {
  const { model, calls, trouble, titles } = await opened();
  model.data.sceneNotes = "Rain.";
  model.data.memories.push(memory("one"), memory("two"));
  // The first save only adds. If an update followed, it would fail here and reject the save.
  trouble.set("update_memory", "before");
  await model.save();
  model.data.memories.push(memory("three"));
  // "three" reaches the service, but the model isn't told.
  trouble.set("add_memory", "after");
  await expect(model.save()).rejects.toThrow("Saved on this device.");
  for (const row of model.data.memories) if (row.title === "three") row.text = "changed since";
  model.data.memories = model.data.memories.filter(({ title }) => title !== "one");
  calls.length = 0;
  trouble.clear();
  await model.save();
  // The read finds "three" already stored, so it is updated with the newer text and not added
  // again. "two" is as it was saved and isn't sent.
  expect(calls).toEqual(["get_rp_bundle", "delete_memory", "update_memory"]);
  expect(titles()).toEqual(["two", "three"]);

  model.data.memories.push(memory("regretted"));
  trouble.set("add_memory", "after");
  await expect(model.save()).rejects.toThrow();
  // The model no longer has the memory, but the service does. The next read must not bring it back
  // as news from another device: it has to be deleted.
  model.data.memories.pop();
  await model.refresh();
  await model.save();
  expect(titles()).toEqual(["two", "three"]);
});

test("when two devices change the same memory and the same persona, no word is lost", async () => {
  const { model, reopened, stored } = await opened();
  model.data.memories.push(memory("one"));
  await model.save();
  // Opened after the first save, so both devices start from the same memory and the same persona.
  const other = await reopened();
  const [mine, theirs] = [model.data.memories[0], other.data.memories[0]];
  Object.assign(mine ?? {}, { text: "They met.", lockedFields: ["title"] });
  playPersona(model.data, { ...model.data.persona, role: "Keeper" });
  await model.save();
  // The lock from one device and the privacy and perspectives from the other all end up in
  // `original_context`. Replacing that record as a whole would lose one side, so it has to be
  // merged field by field.
  Object.assign(theirs ?? {}, { archived: true, isPrivate: true, original_context: { perspectives: ["Ada"] } });
  playPersona(other.data, { ...other.data.persona, notes: "Afraid of the sea" });
  await other.save();
  expect(stored.memories).toMatchObject([
    {
      ...{ title: "one", what_happened: "They met.", current_relevance: "archived" },
      original_context: { lockedFields: ["title"], isPrivate: true, perspectives: ["Ada"] },
    },
  ]);
  expect(currentPersona((await reopened()).data)).toMatchObject({ role: "Keeper", notes: "Afraid of the sea" });
});

test("a part of the story that is missing in an answer isn't emptied by the next save", async () => {
  const { model, stored } = await opened({
    scene: {},
    world_bible: {
      locations: [
        { id: "a", title: "Quay" },
        { id: "b", title: "Pier" },
      ],
    },
  });
  // A document that is absent from the answer doesn't mean that its rows were deleted. "Pier",
  // which the member hasn't touched, has to be written together with the changed "Quay".
  delete stored.state.world_bible;
  Object.assign(model.data.bible[LOCATIONS]?.[0] ?? {}, { text: "Wet." });
  await model.save();
  expect(stored.state.world_bible).toMatchObject({ locations: [{ description: "Wet." }, { title: "Pier" }] });
});

test("a new entry from another device stays, even if its whole list is missing in one answer", async () => {
  const quay = { id: "a", title: "Quay" };
  const { model, stored } = await opened({ world_bible: { locations: [quay] } });
  let bible: Fields = { locations: [quay, { id: "b", title: "Pier" }] };
  // Holds one element, `undefined`. The first access to `world_bible` takes it out, and later ones
  // get the real list.
  const answers = [undefined];
  Object.defineProperty(stored.state, "world_bible", {
    enumerable: true,
    get: () => (answers.length > 0 ? answers.pop() : bible),
    set(saved: Fields) {
      bible = saved;
    },
  });
  Object.assign(model.data.bible[LOCATIONS]?.[0] ?? {}, { text: "Wet." });
  await model.save();
  // The model had read only "Quay" when it was opened, so "Pier" can come only from a second read.
  // Rebuilding the list from what the model knew would have removed it.
  expect(bible).toMatchObject({ locations: [{ description: "Wet." }, { title: "Pier" }] });
});

test("a row that another device has changed or protected since can't be deleted, but all others can", async () => {
  // `b` is locked from the beginning. The phone reads it as locked and may delete it; what holds a
  // deletion back is a lock or a change that came after the phone's read.
  const rows = ["a", "b", "c"].map((id) => ({ id, title: id, lockedFields: id === "b" ? ["name"] : [] }));
  const { model, reopened, stored, trouble } = await opened({ world_bible: { locations: structuredClone(rows) } });
  for (const title of ["one", "two"]) model.data.memories.push(memory(title));
  await model.save();
  // The phone reads the story here. What the other device writes after this is unknown to it.
  const phone = await reopened();
  const [first] = model.data.memories;
  Object.assign(first ?? {}, { lockedFields: ["title"] });
  Object.assign(model.data.bible[LOCATIONS]?.[0] ?? {}, { text: "Written since." });
  await model.save();

  const shown = () => [phone.data.bible[LOCATIONS], phone.data.memories].map((list) => list?.map(({ title }) => title));
  const forget = (id: string) =>
    phone.change(({ bible }) => (bible[LOCATIONS] = bible[LOCATIONS]?.filter((row) => row.id !== id) ?? []));
  await expect(forget("a")).rejects.toThrow("“a” has changed since you opened it, so it wasn’t deleted.");
  // The row isn't just put back as the phone knew it: it shows the text that stood in the way of
  // the deletion.
  expect(phone.data.bible[LOCATIONS]?.[0]).toMatchObject({ text: "Written since." });
  await forget("b");
  // Deleted without a connection, and found protected when the story is read again.
  trouble.set("get_rp_bundle", "before");
  // Both memories are deleted in one change. On the next read `two` is unchanged and goes, while
  // `one` has been locked and comes back.
  expect(await phone.change((data) => (data.memories = []))).toBe("later");
  await phone.refresh();
  expect(shown()).toEqual([["a", "c"], ["one"]]);
  // Another change is saved as usual. The save after it still tells the member that the row stays.
  expect(await phone.change((data) => (data.sceneNotes = "It rains."))).toBe("saved");
  await expect(phone.save()).rejects.toThrow("“one” has changed since you opened it, so it wasn’t deleted.");
  // The refusals for "a" and "one" haven't stopped the deletions of `b` and `two`.
  expect([stored.memories, recordOf(stored.state.world_bible).locations]).toMatchObject([
    [{ title: "one" }],
    [{ title: "a" }, { title: "c" }],
  ]);
});

test("concealed rows that can't be deleted aren't named", async () => {
  const facts = ["f1", "f2"].map((id) => ({ id, title: "The seal is new.", restricted: true }));
  const { model, stored } = await opened({ knowledge: { facts } });
  stored.state.knowledge = { facts: facts.map((fact) => ({ ...fact, summary: "Written since." })) };
  // The anchor `^` requires the message to begin with "This", where other rows are named by their
  // title. The title of a restricted fact would give away what it conceals.
  await expect(model.change((data) => (data.knowledge = []))).rejects.toThrow(
    /^This has changed since you opened it, so it wasn’t deleted. Check/,
  );
});

test("a member is told that a row couldn't be deleted, even if nothing is being saved at that moment", async () => {
  const service = fakeService({ world_bible: { locations: [{ id: "a", title: "Quay" }] } });
  // Collects the check that follows a save, so the test can run it at a moment of its choice.
  const later: (() => void)[] = [];
  const phone = await testModel(testBackend("member", { edge: service.edge, rpc: async () => null }), RP, {
    ...{ device: memoryStore(), storage: memoryStore(), pages: noOtherPages },
    onceSaved: (work) => void later.push(work),
  }).init();
  await phone.change((data) => (data.sceneNotes = "Rain."));
  service.stored.state.world_bible = { locations: [{ id: "a", title: "Quay", description: "Written since." }] };
  // The deletion can't be compared with the server's row now, so it waits on the device.
  service.trouble.set("get_rp_bundle", "before");
  expect(await phone.change(({ bible }) => (bible[LOCATIONS] = []))).toBe("later");
  // Runs the check with no save going on. It reads the story again, finds the place changed and
  // puts it back. It has no caller to tell, and returns nothing to wait for, so the results are
  // polled.
  for (const work of later) work();
  await expect.poll(() => phone.data.bible[LOCATIONS]).toMatchObject([{ text: "Written since." }]);
  // The row is back as the server has it, yet the story must count as unsaved. Otherwise the next
  // save would end early and tell the member nothing.
  await expect.poll(() => phone.isSaved).toBe(false);
  await expect(phone.save()).rejects.toThrow("“Quay” has changed since you opened it, so it wasn’t deleted.");
});

test("a character who was renamed on another device is still the same one", async () => {
  // Odo is stored without an id and read as `cast-1`, after his place in the list, which counts
  // from 0. The id must outlast the new name, so the name can't be what identifies him.
  const { model, reopened } = await opened({
    world_bible: { characters: [{ id: "npc-3", name: "Mira" }, { name: "Odo" }] },
  });
  const phone = await reopened();
  await model.change((data) => {
    data.cast = data.cast.map((member) => ({ ...member, name: `${member.name} Vale` }));
  });
  await phone.refresh();
  expect(phone.data.cast).toMatchObject([
    { id: "npc-3", name: "Mira Vale" },
    { id: "cast-1", name: "Odo Vale" },
  ]);
});

test("what a member has written about a persona is there when they play it again, even before it was saved", async () => {
  const { model, reopened, trouble } = await opened();
  const play = async (id: string, role?: string) => {
    // An empty or missing role adds no field at all. `playPersona` then has to find what was
    // written about this persona earlier, and must not clear it.
    await model.change((data) => playPersona(data, { id, name: id, ...(role && { role }) }));
    return currentPersona(model.data).role;
  };
  for (const [id, role] of [
    ["p1", "Keeper of lamps"],
    ["p2", "Thief"],
    ["p1", "Keeper"],
    ["p2", ""],
  ] as const) {
    // Lets the read fail in each round, so the details must be remembered although the save of the
    // story can't be completed.
    trouble.set("get_rp_bundle", "before");
    await play(id, role);
  }
  // The two calls are awaited one after the other, so `p2` is the persona played last, as the next
  // page expects. Replaying `p1` gives its second role, "Keeper", not the first.
  expect([await play("p1"), await play("p2")]).toEqual(["Keeper", "Thief"]);
  expect((await reopened()).data).toMatchObject({
    persona: { id: "p2" },
    personaDetails: { p1: { role: "Keeper" }, p2: { role: "Thief" } },
  });
});

test("a persona that was chosen here keeps its name, even if another device has renamed the one before", async () => {
  const { model, reopened, trouble, stored } = await opened();
  const other = await reopened();
  // The choice of `p2` doesn't reach the service, so it is still unsaved when the new name of the
  // former persona arrives.
  trouble.set("update_rp", "before");
  await model.change((data) => playPersona(data, { id: "p2", name: "Ada", role: "Thief" }));
  await other.change((data) => playPersona(data, { ...data.persona, name: "Robin" }));
  await model.refresh();
  await model.save();
  // Merged field by field, the id `p2` could end up with the name "Robin", which belongs to
  // another persona. Id and name have to be taken together.
  expect(stored.conversation).toMatchObject({ persona_id: "p2", persona_name: "Ada" });
  expect(currentPersona((await reopened()).data)).toEqual({ id: "p2", name: "Ada", role: "Thief" });
});

test("details of a persona that an earlier version of the app couldn't save are saved", async () => {
  const before = { id: "p1", name: "You" };
  // Here the notes stand in `persona` itself, while the story now keeps them in `personaDetails`
  // under the persona's id. They have to be found in the old place and stored under `p1`.
  const work = { base: { persona: before }, mine: { persona: { ...before, notes: "Limps." } } };
  // The key holds the member, the RP and a page. `opened` uses the same member and RP, and that
  // page counts as closed, so its work is taken over.
  const device = memoryStore({ [`rerozora.unsaved.member.${RP}.page`]: JSON.stringify(work) });
  // `voice` is a field that only a newer version of the app knows. It has to stay.
  const p2 = { role: "Thief", voice: "Hoarse" };
  const { model, stored } = await opened({ scene: { persona_details: { p2 } } }, device);
  await model.save();
  expect(stored.state.scene?.persona_details).toEqual({ p1: { notes: "Limps." }, p2 });
});

test("a relationship that an earlier version of the app named after its position, and couldn't save, is stored once", async () => {
  const pair = { a: "1", b: "2", trust: "Growing." };
  // Both kept states call the row `relationship-0`, but the stored one has no id. It has to be
  // recognised by something else, or the service would get a second row for the same pair.
  const [base, mine] = ["Growing.", "Lost."].map((trust) => ({
    relationships: [{ ...pair, id: "relationship-0", trust }],
  }));
  const device = memoryStore({ [`rerozora.unsaved.member.${RP}.page`]: JSON.stringify({ base, mine, sent: {} }) });
  const { model, stored } = await opened({ relationship: { items: [pair] } }, device);
  await model.save();
  // The list is compared in its full length, so a second row would fail here.
  expect(stored.state.relationship?.items).toMatchObject([{ ...pair, trust: "Lost." }]);
});

test("a member is told that a row couldn't be deleted, even if the page that found out was closed", async () => {
  const { model, reopened, trouble, stored } = await opened({
    world_bible: { locations: [{ id: "a", title: "Quay" }] },
  });
  trouble.set("get_rp_bundle", "before");
  expect(await model.change(({ bible }) => (bible[LOCATIONS] = []))).toBe("later");
  stored.state.world_bible = { locations: [{ id: "a", title: "Quay", description: "Written since." }] };
  // This page finds that the place has changed and puts it back, but nobody saves on it or sees a
  // message. What it found out must be kept on the device for the next page.
  await reopened();
  const phone = await reopened();
  expect(phone.data.bible[LOCATIONS]).toMatchObject([{ text: "Written since." }]);
  await expect(phone.save()).rejects.toThrow("“Quay” has changed since you opened it, so it wasn’t deleted.");
  // Once the member has been told, nothing is left to save, and a further page doesn't repeat it.
  expect((await reopened()).isSaved).toBe(true);
});

test.each(["the same", "the next"])(
  "text in the editor of a new memory stays with it once %s page has stored the memory",
  async (page) => {
    const { model, reopened, trouble } = await opened();
    trouble.set("add_memory", "before");
    expect(await model.change(({ memories }) => memories.push(memory("one")))).toBe("later");
    const typed = { summary: "They met." };
    // The name of the draft contains the id that the memory has before it is stored. It would
    // belong to no memory once the service gives out another id.
    model.data.formDrafts["memories/edit:new one"] = typed;
    // Typing alone doesn't write the draft to the stores. Without this, the next page wouldn't
    // find it.
    model.persist();
    const now = page === "the same" ? model : await reopened();
    await now.save();
    const [{ id = "" } = {}] = now.data.memories;
    expect(id).not.toBe("new one");
    // An editor that is still open knows its draft by the old name. `draftName` leads it to the
    // new one.
    expect(now.draftName?.("memories/edit:new one")).toBe(`memories/edit:${id}`);
    // Looks at the page that has saved and at one opened after it, since the stores must hold the
    // new name as well.
    for (const { data } of [now, await reopened()]) expect(data.formDrafts).toEqual({ [`memories/edit:${id}`]: typed });
  },
);

describe("after a change whose answer was lost has been undone,", () => {
  type Data = Awaited<ReturnType<typeof opened>>["model"]["data"];
  const entry = { id: "e", title: "The bell", text: "", source: "manual" as const };
  // The columns are the part of the story, the call whose answer is lost, the change, and how the
  // member takes it back.
  test.each<[string, string, (data: Data) => void, (data: Data) => void]>([
    ["the RP's title", "update_rp", (data) => (data.title = "Vor"), (data) => (data.title = "Skerry")],
    ["a text of the scene", "save_state", (data) => (data.sceneNotes = "Rain."), (data) => (data.sceneNotes = "")],
    ["an open thread", "save_state", (data) => (data.threads = "The key"), (data) => (data.threads = "")],
    ["an entry", "save_state", ({ bible }) => (bible[0] = [entry]), ({ bible }) => (bible[0] = [])],
    ["a new memory", "add_memory", ({ memories }) => memories.push(memory("two")), ({ memories }) => memories.pop()],
    [
      "a memory's text",
      "update_memory",
      ({ memories }) => Object.assign(memories[0] ?? {}, { text: "!" }),
      ({ memories }) => Object.assign(memories[0] ?? {}, { text: "" }),
    ],
  ])("%s is as the member left it, even if the page was closed", async (_what, call, change, takeBack) => {
    // The first round saves on the same page, the second on the next one, which knows of the lost
    // answer only through the device.
    for (const closes of [false, true]) {
      const { model, reopened, trouble, stored } = await opened();
      model.data.memories.push(memory("one"));
      await model.save();
      // A page of its own reads what the service has, because `model.data` is about to change.
      const before = (await reopened()).data;
      change(model.data);
      trouble.set(call, "after");
      await expect(model.save()).rejects.toThrow();
      takeBack(model.data);
      // After taking the change back, the story equals the last confirmed state, and a plain
      // comparison would find nothing to save. The service may have the change nevertheless, so it
      // has to count as unsaved and be kept.
      expect([model.keepUnsaved(), model.isSaved]).toEqual([true, false]);
      await (closes ? await reopened() : model).save();
      // A second memory that was stored without an answer has to be deleted again, which leaves
      // the first.
      expect(stored.memories).toHaveLength(1);
      expect((await reopened()).data).toEqual(before);
    }
  });
});

describe("a change", () => {
  test("that is refused is undone, and nothing else with it", async () => {
    const { model, refuse, stored } = await opened();
    model.data.cast.push({ id: "c", name: "Mira", role: "", notes: "", origin: "RP only", presence: "unknown" });
    await model.save();
    refuse("save_state");
    const refused = model.change(({ cast }) => {
      Object.assign(cast[0] ?? {}, { name: "Mira Vane" });
      cast.push({ id: "d", name: "Odo", role: "", notes: "", origin: "RP only", presence: "unknown" });
    });
    // These two are written while the save is under way and aren't part of the refused change.
    // Undoing it by restoring the whole earlier story would lose them.
    Object.assign(model.data.cast[0] ?? {}, { notes: "Limps." });
    model.data.sceneNotes = "Rain.";
    await expect(refused).rejects.toThrow("Not now.");
    // The name is taken back within the row, while the notes beside it stay. The added "Odo" goes
    // as a whole.
    expect(model.data.cast).toMatchObject([{ name: "Mira", notes: "Limps." }]);
    expect(model.data.cast).toHaveLength(1);
    expect(await model.change(({ memories }) => memories.push(memory("one")))).toBe("saved");
    // The notes were not saved with the refused change. They stayed in the story and went out with
    // the next save.
    expect(stored.state.scene).toMatchObject({ notes: "Rain." });
  });

  test("that is refused is undone in a memory whose first save got no answer", async () => {
    const { model, refuse, trouble, stored } = await opened();
    trouble.set("add_memory", "after");
    expect(await model.change(({ memories }) => memories.push(memory("one")))).toBe("later");
    // The refusal is set for `update_memory`, so the test also shows that the model finds the
    // memory stored and doesn't add it again.
    refuse("update_memory");
    const refused = model.change(({ memories }) => Object.assign(memories[0] ?? {}, { text: "They met." }));
    await expect(refused).rejects.toThrow("Not now.");
    await model.save();
    // The text goes back to the one of the first save. The memory itself stays, since adding it
    // was not refused.
    expect([model.data.memories, stored.memories]).toMatchObject([[{ text: "" }], [{ what_happened: "" }]]);
  });

  test("of a memory that another device has deleted adds it only once, even if the answer is lost", async () => {
    const { model, trouble, stored } = await opened();
    await model.change(({ memories }) => memories.push(memory("one")));
    stored.memories.length = 0;
    trouble.set("add_memory", "after");
    // There is nothing left to update, so the memory is added anew, and the answer to that is
    // lost. The save after it must recognise the new row, or there would be two.
    const change = model.change(({ memories }) => Object.assign(memories[0] ?? {}, { text: "They met." }));
    expect(await change).toBe("later");
    await model.save();
    expect(stored.memories).toMatchObject([{ what_happened: "They met." }]);
  });

  test("that is refused doesn't undo a later choice", async () => {
    const { model, refuse, stored } = await opened();
    const choose = (pov: string) => model.change(({ settings }) => (settings.pov = pov));
    refuse("save_state");
    // The second choice is made before the refusal of the first arrives. Undoing the first must
    // not put back the earlier value, as the field no longer holds "Other Side".
    const [refused, later] = [choose("Other Side"), choose("Mixed")];
    await expect(refused).rejects.toThrow("Not now.");
    await later;
    expect([model.data.settings.pov, stored.state.scene]).toMatchObject([
      "Mixed",
      { narration_preferences: { pov: "Mixed" } },
    ]);
  });

  test("waits on the device without a connection, but not after a refusal", async () => {
    const { model, refuse, trouble } = await opened();
    const change = () => model.change((data) => void data.memories.push(memory("one")));
    refuse("add_memory");
    await expect(change()).rejects.toThrow("Not now.");
    // A refusal is an answer: the change is undone, so nothing waits. After a lost connection it
    // is kept and `isWaiting` is true until a save succeeds.
    expect(model.isWaiting).toBe(false);
    trouble.set("add_memory", "before");
    expect(await change()).toBe("later");
    expect(model.isWaiting).toBe(true);
    await model.save();
    expect(model.isWaiting).toBe(false);
  });

  test("that the service doesn't confirm isn't reported as saved", async () => {
    const { model, trouble } = await opened();
    // The service answers, but without confirming the scene. To count that as a success would tell
    // the member `saved` for a text that may not be stored.
    trouble.set("save_state", "unconfirmed");
    const change = model.change((data) => Object.assign(data, { sceneNotes: "Rain." }));
    await expect(change).rejects.toThrow("The server did not confirm the saved scene.");
  });

  test("that can't be made changes nothing", async () => {
    const { model } = await opened();
    const failing = model.change((data) => {
      // This assignment is made before the error is thrown, so it must not remain in the story as
      // half a change.
      data.sceneNotes = "Half a";
      throw new Error("This record is locked.");
    });
    await expect(failing).rejects.toThrow("This record is locked.");
    expect([model.data.sceneNotes, model.isSaved]).toEqual(["", true]);
  });

  test("without a connection is kept, and sent with the next save", async () => {
    const { model, trouble, titles } = await opened();
    trouble.set("add_memory", "before");
    expect(await model.change(({ memories }) => memories.push(memory("one")))).toBe("later");
    expect(titles()).toEqual([]);
    await model.save();
    expect(titles()).toEqual(["one"]);
  });
});

test("unsaved changes stay when the story is read again, but not when it is opened again", async () => {
  const { model, stored, trouble } = await opened();
  trouble.set("save_state", "before");
  model.data.sceneNotes = "Rain.";
  await expect(model.save()).rejects.toThrow();
  recordOf(stored.state).scene = { title: "The stairs", notes: "" };
  await model.refresh();
  // Reading again merges: the title comes from the service, and the notes that couldn't be sent
  // stay.
  expect(model.data).toMatchObject({ sceneTitle: "The stairs", sceneNotes: "Rain." });
  // Opening starts from what the service has and drops unsaved changes, even on the same page.
  await model.open(RP);
  expect(model.data.sceneNotes).toBe("");
});

test("the next page saves what a closed one couldn't, merged into the current story", async () => {
  const [device, tab] = [memoryStore(), memoryStore()];
  const { model, stored, calls, trouble, titles, reopened } = await opened({}, device, tab);
  model.data.sceneNotes = "Rain.";
  model.data.formDrafts.scene = { title: "Half a ti" };
  model.data.memories.push(memory("one"), memory("two"));
  trouble.set("save_state", "before");
  await expect(model.save()).rejects.toThrow();
  // Empties the notes again before the next attempt, so several states of one field have been
  // through a save when the page is closed.
  model.data.sceneNotes = "";
  // One memory is now stored without the model knowing it. The next page must not add it a second
  // time.
  trouble.set("add_memory", "after");
  await expect(model.save()).rejects.toThrow();
  model.data.sceneNotes = "Snow.";
  expect(model.keepUnsaved()).toBe(true);

  recordOf(stored.state).scene = { title: "The stairs", notes: "" };
  const next = await reopened();
  expect(next.isSaved).toBe(false);
  // The title was changed on the server only, the notes on the closed page only, so both are
  // shown.
  expect(next.data).toMatchObject({ sceneTitle: "The stairs", sceneNotes: "Snow." });
  expect(next.data.formDrafts).toEqual({ scene: { title: "Half a ti" } });
  await next.save();
  expect(titles()).toEqual(["one", "two"]);
  expect(stored.state.scene).toMatchObject({ title: "The stairs", notes: "Snow." });
  next.data.formDrafts = {};
  next.persist();
  // Anything that stayed in one of the stores would be taken up by a later page as unsaved.
  expect([device.all(), tab.all()]).toEqual([{}, {}]);
  calls.length = 0;
  await (await reopened()).save();
  // The one read comes from opening the page. The save itself has nothing to send.
  expect(calls).toEqual(["get_rp_bundle"]);
});

test("text that was typed into a form outlasts its tab, until it is part of the story", async () => {
  const device = memoryStore();
  const { model, hold } = await opened({}, device);
  model.data.formDrafts = { "event/": { title: "Rain" }, scene: { location: "The mi" } };
  // Marks the form `event/` as the one whose text the following change saves.
  model.saving.add("event/");
  const answer = hold();
  const saving = model.change(({ memories }) => memories.push(memory("Rain")));
  // Copies the device while the answer is still held back, as a new page would find it if the tab
  // were lost now. The text of `event/` has to be in one place only: it is already the new memory,
  // and would appear twice if it were a draft too. `scene` isn't being saved and stays a draft.
  const next = await opened({}, memoryStore(device.all()));
  const { formDrafts, memories } = next.model.data;
  expect([formDrafts, memories.map(({ title }) => title)]).toEqual([{ scene: { location: "The mi" } }, ["Rain"]]);
  answer();
  await saving;
});

test("where the device has no room, the tab keeps what is typed until it is saved", async () => {
  const tab = memoryStore();
  // `write` reports that nothing could be stored on the device, which leaves the tab's own store.
  const { model, hold } = await opened({}, { ...memoryStore(), write: () => false }, tab);
  model.data.formDrafts = { scene: { location: "The mill" } };
  model.saving.add("scene");
  const answer = hold();
  const saving = model.change((data) => Object.assign(data, { location: "The mill" }));
  // The form is being saved, but the device couldn't take the change. The tab must not give up the
  // text before the answer has come.
  expect(Object.values(tab.all()).join()).toContain("The mill");
  answer();
  await saving;
});

test("a text that has waited for a connection doesn't replace a newer one from another device: the member is asked", async () => {
  const locations = [{ id: "l", title: "Café", description: "Old." }];
  const state = { scene: { location: "The mill", status: "active" }, world_bible: { locations } };
  const { model, stored, trouble, reopened } = await opened(state);
  const entry = () => model.data.bible[LOCATIONS]?.[0];
  trouble.set("get_rp_bundle", "before");
  const later = model.change((data) => {
    // Each kind of field meets its own case here. Text and location change on both sides, the
    // status too, but as a choice and not a text; the title is changed by the member alone, and
    // the notes are still empty on the server.
    Object.assign(entry() ?? {}, { text: "One evening's words.", title: "Ondine" });
    Object.assign(data, { location: "", sceneStatus: "paused", sceneNotes: "Rain." });
  });
  expect(await later).toBe("later");
  recordOf(stored.state).scene = { location: "The tower", status: "done", notes: "" };
  recordOf(stored.state).world_bible = { locations: [{ ...locations[0], description: "Two evenings' words." }] };
  await model.save();
  // Where both sides wrote a text, the server's stands. The status takes the member's choice
  // without a question, and so do the fields that nobody else has changed.
  expect(stored.state).toMatchObject({
    scene: { location: "The tower", status: "paused", notes: "Rain." },
    world_bible: { locations: [{ title: "Ondine", description: "Two evenings' words." }] },
  });
  const waiting = async () => Object.values((await reopened()).data.formDrafts[CONFLICTS_DRAFT] ?? {}).sort();
  // The location that the member had emptied is a text as well, so `""` waits beside the words of
  // the entry.
  expect(await waiting()).toEqual(["", "One evening's words."]);

  // The next page can find another such text.
  trouble.set("get_rp_bundle", "before");
  await model.change((data) => Object.assign(data, { sceneNotes: "Sleet at noon." }));
  model.keepUnsaved();
  recordOf(stored.state.scene).notes = "A clear sky.";
  // The new conflict joins the earlier ones, which haven't been answered and must not be replaced.
  expect(await waiting()).toEqual(["", "One evening's words.", "Sleet at noon."]);
  await model.save();

  // The same holds for a change that is saved at once, if the page has read the story long ago.
  recordOf(stored.state.scene).notes = "A whole night of rain.";
  await model.change((data) => Object.assign(data, { sceneNotes: "Snow." }));
  // The read before the save finds the newer notes. The server's text stands on both sides, and
  // "Snow." isn't stored over it.
  expect([recordOf(stored.state.scene).notes, model.data.sceneNotes]).toEqual(Array(2).fill("A whole night of rain."));
});

test("a memory that another device changes in the middle of a save keeps the newer text", async () => {
  const { model, stored } = await opened();
  await model.change(({ memories }) => memories.push(memory("one")));
  // The setter runs when the service stores the scene, which lies between the read at the start of
  // the save and the update of the memory. It keeps no scene; it is there to change the memory at
  // that moment.
  Object.defineProperty(stored.state, "scene", {
    set: () => Object.assign(stored.memories[0] ?? {}, { what_happened: "They met at dawn." }),
  });
  await model.change((data) => {
    data.sceneNotes = "Rain.";
    Object.assign(data.memories[0] ?? {}, { text: "They met at dusk." });
  });
  // The read at the start of the save is out of date by now. Relying on it would replace the newer
  // text with "They met at dusk.".
  expect(stored.memories).toMatchObject([{ what_happened: "They met at dawn." }]);
  expect(Object.values(model.data.formDrafts[CONFLICTS_DRAFT] ?? {})).toEqual(["They met at dusk."]);
});

test("what two closed tabs couldn't save is stored once", async () => {
  const { model, stored, trouble, titles, reopened } = await opened();
  const other = await reopened();
  const fail = async (tab: typeof model, call: string) => {
    trouble.set(call, "before");
    await expect(tab.save()).rejects.toThrow();
  };
  model.data.sceneNotes = "Rain.";
  await fail(model, "save_state");
  other.data.memories.push(memory("one"));
  await fail(other, "add_memory");
  const next = await reopened();
  // The new page takes over the work of both tabs, not just that of one.
  expect(next.data).toMatchObject({ sceneNotes: "Rain.", memories: [{ title: "one" }] });
  // Three pages now hold the same memory as unsaved. The first one stores it, and the others must
  // recognise it there.
  for (const tab of [other, next, model]) await tab.save();
  expect([titles(), stored.state.scene]).toMatchObject([["one"], { notes: "Rain." }]);
});

test("when a browser reopens two tabs at once, only one of them takes over the unsaved changes", async () => {
  const { model, trouble, reopened } = await opened();
  trouble.set("get_rp_bundle", "before");
  await model.change((data) => Object.assign(data, { sceneNotes: "Rain." }));
  const pages = tabsOfOneBrowser();
  // Both pages look for unsaved work at the same moment. If both took it over, the same changes
  // would be saved from two sides.
  const tabs = await Promise.all([reopened("member", pages.open()), reopened("member", pages.open())]);
  expect(tabs.map(({ isSaved, data }) => [isSaved, data.sceneNotes])).toEqual([
    [false, "Rain."],
    [true, ""],
  ]);
});

test.each([
  ["one of them has saved", 1, "Snow at noon.", "Rain at dusk."],
  ["neither of them could save", 2, "Rain at dusk.", "Snow at noon."],
])("if two closed tabs have changed the same text, and %s, the member is asked", async (_case, lost, stands, waits) => {
  const { model, stored, trouble, reopened } = await opened({ scene: { notes: "A dry evening." } });
  const tabs = [model, await reopened()];
  for (const [at, sceneNotes] of ["Rain at dusk.", "Snow at noon."].entries()) {
    // With `lost` 1, the second tab saves "Snow at noon.", so the text of the first comes too late
    // and waits. With 2, neither is stored; the next page saves the first tab's text and asks
    // about the second.
    if (at < lost) trouble.set("get_rp_bundle", "before");
    await tabs[at]?.change((data) => Object.assign(data, { sceneNotes }));
  }
  for (const tab of tabs) tab.keepUnsaved();
  const next = await reopened();
  await next.save();
  expect(stored.state.scene).toMatchObject({ notes: stands });
  expect(Object.values(next.data.formDrafts[CONFLICTS_DRAFT] ?? {})).toEqual([waits]);
});

test("of a long list the device keeps only the changed rows, and they are merged into the list later", async () => {
  const places = Array.from({ length: 500 }, (_, at) => ({ id: `l${at}`, title: `Place ${at}`, description: "Wet." }));
  const device = memoryStore();
  const { model, stored, trouble, reopened } = await opened({ world_bible: { locations: places } }, device);
  const other = await reopened();
  const fail = async (tab: typeof model, change: (rows: BibleEntry[]) => unknown) => {
    change(tab.data.bible[LOCATIONS] ?? []);
    trouble.set("save_state", "before");
    await expect(tab.save()).rejects.toThrow();
  };
  await fail(model, ([first]) => Object.assign(first ?? {}, { text: "Dry." }));
  // Removes the row at index 2, which is "Place 2".
  await fail(other, (rows) => rows.splice(2, 1));
  // At about 50 characters a row, one copy of the list would take some 25,000. The limit shows
  // that unchanged rows aren't kept.
  expect(JSON.stringify(device.all()).length).toBeLessThan(3000);

  // Renames all places but the deleted one. A renamed one would stay.
  recordOf(stored.state).world_bible = {
    locations: places.map((place) => ({ ...place, title: place.title.replace(/^Place (?!2$)/, "Quay ") })),
  };
  await (await reopened()).save();
  const { locations } = stored.state.world_bible ?? {};
  expect(locations).toHaveLength(499);
  // One row was changed and another deleted on two different pages. Both changes have to meet the
  // new titles, so the third row is now "Quay 3".
  expect(recordsOf(locations).slice(0, 3)).toMatchObject([
    { title: "Quay 0", description: "Dry." },
    { title: "Quay 1", description: "Wet." },
    { title: "Quay 3", description: "Wet." },
  ]);
});

test("other pages take over unsaved changes only once the page that made them is closed", async () => {
  const pages = tabsOfOneBrowser();
  const [first, device] = [pages.open(), memoryStore()];
  const { model, trouble, titles, reopened } = await opened({}, device, memoryStore(), first);
  model.data.memories.push(memory("one"));
  trouble.set("add_memory", "before");
  await expect(model.save()).rejects.toThrow();
  const second = await reopened("member", pages.open());
  // The first page is still open and may save the memory itself, so the second one sees nothing of
  // it and has nothing to save.
  expect([second.data.memories, second.isSaved]).toEqual([[], true]);
  first.close();
  const third = await reopened("member", pages.open());
  await third.save();
  // The third page has stored the memory and cleared it from the device, so no later page adds it
  // again.
  expect([titles(), device.all()]).toEqual([["one"], {}]);
});

test("unsaved changes wait for their own member", async () => {
  const { model, trouble, reopened } = await opened();
  model.data.sceneNotes = "Rain.";
  trouble.set("save_state", "before");
  await expect(model.save()).rejects.toThrow();
  // Both pages use the same device. The other member's page comes first and must neither show the
  // notes nor use them up.
  const [others, own] = [await reopened("somebody else"), await reopened()];
  expect([others.data.sceneNotes, own.data.sceneNotes]).toEqual(["", "Rain."]);
});

test("details of the persona are saved with the RP, even if the first save failed halfway", async () => {
  const { model, trouble } = await opened();
  playPersona(model.data, { id: "p2", name: "Ben", role: "Keeper" });
  // The persona goes to the RP's row, but its role belongs to the scene, whose save fails. The
  // second save must still send the role, although the persona may be stored already.
  trouble.set("save_state", "before");
  await expect(model.save()).rejects.toThrow();
  await model.save();
  // Opening again drops what the page holds, so the details can come only from the service.
  await model.open(RP);
  expect(currentPersona(model.data)).toEqual({ id: "p2", name: "Ben", role: "Keeper" });
});

test("a picture that was not uploaded is refused and leaves the scene as it was", async () => {
  const { model, stored } = await opened();
  // A data URL contains the picture itself, where the story may hold only a reference to an
  // uploaded one.
  model.data.portraits.p1 = "data:image/png;base64,AA==";
  await expect(model.save()).rejects.toThrow("Upload the image before saving its story reference.");
  // The scene must be refused before it is sent, so the service doesn't even have an empty one.
  expect(stored.state.scene).toBeUndefined();
});

test("an export holds what was read and confirmed, not what is only typed", async () => {
  const { model } = await opened();
  model.data.sceneNotes = "Saved.";
  await model.save();
  // Typed after the save and not confirmed, so it must not get into the export.
  model.data.sceneNotes = "Typed.";
  const { format, bundle } = model.exportBackup();
  expect(format).toBe("rerozora-connected-rp-export-v2");
  expect(bundle).toMatchObject({ state: { scene: { notes: "Saved." } } });
});

test.each([
  ["a row", { id: "r", a: "1", b: "2", notes: "Old friends." }, []],
  ["a part of a row", { id: "r", profile: { notes: "Old friends." } }, [{ id: "r", name: "Ann" }]],
])("if two devices have added %s with different texts, the member is asked", async (_case, theirs, before) => {
  const { model, stored } = await opened({ relationship: { items: before } });
  // Working on the JSON text reaches the notes at both depths, in the row itself and under
  // `profile`.
  const mine = JSON.parse(JSON.stringify(theirs).replace("Old friends.", "Sisters by now."));
  // In the first case `before` is empty, and spreading `undefined` adds nothing.
  model.data.relationships = [{ ...before[0], ...mine }];
  stored.state.relationship = { items: [{ ...before[0], ...theirs }] };
  await model.refresh();
  // There was no earlier text, so neither of the two can be called a mere leftover. The server's
  // stands, and the member's waits as a draft.
  expect(model.data.relationships).toEqual([expect.objectContaining(theirs)]);
  expect(Object.values(model.data.formDrafts[CONFLICTS_DRAFT] ?? {})).toEqual(["Sisters by now."]);
});

test("a row that two devices have added gets the fields of both, even after a save without an answer", async () => {
  const { model, stored, trouble } = await opened({ relationship: { items: [] } });
  const pair = { id: "r", a: "1", b: "2" };
  model.data.relationships = [{ ...pair, history: "Old friends." }];
  trouble.set("save_state", "before");
  await expect(model.save()).rejects.toThrow();
  // The same row arrives from another device with another field. Each field was set by one side
  // only, so there is nothing to ask, and the list must hold one row with both.
  stored.state.relationship = { items: [{ ...pair, trust: "Growing." }] };
  await model.refresh();
  await model.save();
  expect(stored.state.relationship?.items).toEqual([{ ...pair, history: "Old friends.", trust: "Growing." }]);
});
