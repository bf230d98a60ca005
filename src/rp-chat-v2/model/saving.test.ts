import { expect, test } from "vitest";
import { type Fields, recordOf } from "../../kit/read";
import { storeOf } from "../../kit/storage-double";
import { backendOver, modelOver } from "./model-double";
import { storedRp } from "./service-double";
import type { MemoryRecord } from "./story-data";

const RP = "11111111-1111-4111-8111-111111111111";

async function opened(state: Record<string, Fields> = {}, device = storeOf(), storage = storeOf()) {
  const service = storedRp(state);
  const reopened = (member = "member") =>
    modelOver(backendOver(member, { edge: service.edge, rpc: async () => null }), RP, { device, storage }).init();
  const model = await reopened();
  service.calls.length = 0;
  return { model, reopened, ...service };
}

const memory = (title: string): MemoryRecord => ({
  ...{ id: `new ${title}`, title, text: "", source: "manual", archived: false, isPrivate: false },
  ...{ whoRemembers: [], participants: [], lockedFields: [] },
});

test("a save writes what changed, once, and reads the RP only for documents", async () => {
  const { model, calls } = await opened();
  await model.save();
  model.data.memories.push(memory("one"));
  const first = model.save();
  await Promise.all([first, model.save()]);
  for (const row of model.data.memories) row.text = "They met.";
  await model.save();
  expect(calls).toEqual(["add_memory", "update_memory"]);
  model.data.sceneNotes = "Rain.";
  model.data.relationships.push({ id: "r", a: "1", b: "2" });
  await model.save();
  expect(calls.slice(2)).toEqual(["get_rp_bundle", "save_state scene", "save_state relationship"]);
});

test("after a failure only what is left over is written, and nothing twice", async () => {
  const { model, calls, trouble, titles } = await opened();
  model.data.sceneNotes = "Rain.";
  model.data.memories.push(memory("one"), memory("two"));
  trouble.set("update_memory", "before");
  await model.save();
  model.data.memories.push(memory("three"));
  trouble.set("add_memory", "after");
  await expect(model.save()).rejects.toThrow("Failed to fetch");
  for (const row of model.data.memories) if (row.title === "three") row.text = "changed since";
  model.data.memories = model.data.memories.filter(({ title }) => title !== "one");
  calls.length = 0;
  trouble.clear();
  await model.save();
  expect(calls).toEqual(["get_rp_bundle", "delete_memory", "update_memory"]);
  expect(titles()).toEqual(["two", "three"]);

  model.data.memories.push(memory("regretted"));
  trouble.set("add_memory", "after");
  await expect(model.save()).rejects.toThrow();
  model.data.memories.pop();
  await model.refresh();
  await model.save();
  expect(titles()).toEqual(["two", "three"]);
});

test("changes that couldn't be saved outlast a read of the story, but not opening it anew", async () => {
  const { model, stored, trouble } = await opened();
  trouble.set("save_state", "before");
  model.data.sceneNotes = "Rain.";
  await expect(model.save()).rejects.toThrow();
  recordOf(stored.state).scene = { title: "The stairs", notes: "" };
  await model.refresh();
  expect(model.data).toMatchObject({ sceneTitle: "The stairs", sceneNotes: "Rain." });
  await model.open(RP);
  expect(model.data.sceneNotes).toBe("");
});

test("what a closed page could not save goes with the next one, over what the story has become", async () => {
  const [device, tab] = [storeOf(), storeOf()];
  const { model, stored, calls, trouble, titles, reopened } = await opened({}, device, tab);
  model.data.sceneNotes = "Rain.";
  model.data.formDrafts.scene = { title: "Half a ti" };
  model.data.memories.push(memory("one"), memory("two"));
  trouble.set("save_state", "before");
  await expect(model.save()).rejects.toThrow();
  model.data.sceneNotes = "";
  trouble.set("add_memory", "after");
  await expect(model.save()).rejects.toThrow();
  model.data.sceneNotes = "Snow.";
  expect(model.keepUnsaved()).toBe(true);

  recordOf(stored.state).scene = { title: "The stairs", notes: "" };
  const next = await reopened();
  expect(next.isSaved).toBe(false);
  expect(next.data).toMatchObject({ sceneTitle: "The stairs", sceneNotes: "Snow." });
  expect(next.data.formDrafts).toEqual({ scene: { title: "Half a ti" } });
  await next.save();
  expect(titles()).toEqual(["one", "two"]);
  expect(stored.state.scene).toMatchObject({ title: "The stairs", notes: "Snow." });
  next.data.formDrafts = {};
  next.keepUnsaved();
  expect([device.all(), tab.all()]).toEqual([{}, {}]);
  calls.length = 0;
  await (await reopened()).save();
  expect(calls).toEqual(["get_rp_bundle"]);
});

test("two tabs keep what each could not save, and store it once", async () => {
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
  expect(next.data).toMatchObject({ sceneNotes: "Rain.", memories: [{ title: "one" }] });
  for (const tab of [other, next, model]) await tab.save();
  expect([titles(), stored.state.scene]).toEqual([["one"], { notes: "Rain." }]);
});

test("unsaved changes wait for their own member", async () => {
  const { model, trouble, reopened } = await opened();
  model.data.sceneNotes = "Rain.";
  trouble.set("save_state", "before");
  await expect(model.save()).rejects.toThrow();
  const [others, own] = [await reopened("somebody else"), await reopened()];
  expect([others.data.sceneNotes, own.data.sceneNotes]).toEqual(["", "Rain."]);
});

test("words about the persona are kept with the RP, also when their first save failed half-way", async () => {
  const { model, trouble } = await opened();
  model.set("persona", { id: "p2", name: "Ben", role: "Keeper" });
  trouble.set("save_state", "before");
  await expect(model.save()).rejects.toThrow();
  await model.save();
  await model.open(RP);
  expect(model.data.persona).toEqual({ id: "p2", name: "Ben", role: "Keeper" });
});

test("a picture that was not uploaded is refused and leaves the scene as it was", async () => {
  const { model, stored } = await opened();
  model.data.portraits.p1 = "data:image/png;base64,AA==";
  await expect(model.save()).rejects.toThrow("Upload the image before saving its story reference.");
  expect(stored.state.scene).toBeUndefined();
});

test("an export holds what was read and confirmed, not what is only typed", async () => {
  const { model } = await opened();
  model.data.sceneNotes = "Saved.";
  await model.save();
  model.data.sceneNotes = "Typed.";
  const { format, bundle } = model.exportBackup();
  expect(format).toBe("rerozora-connected-rp-export-v2");
  expect(bundle).toMatchObject({ state: { scene: { notes: "Saved." } } });
});
