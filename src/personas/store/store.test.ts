/*
 * Checks the persona store against an in-memory device. Tests put JSON under PERSONAS_KEY, change
 * it through a page from `storedPersonas` or with the bare change functions, and compare the
 * result with what is expected. Reading the device and calling `now()` are kept apart, because a
 * refused change shows on the page without being stored. The last tests cover the persona filter
 * and the joining of two devices' copies.
 */
import { expect, it } from "vitest";
import { join } from "../../backend/cloud-sync/join";
import { OWNER_KEY } from "../../backend/transport/account-data";
import { looksOf, PERSONAS_KEY, readPersona, readPersonaStore } from "../../device/personas";
import { memoryStore } from "../../kit/memory-store";
import type { Fields } from "../../kit/read";
import { personasToShow } from "../pages/filter";
import { duplicate, makeDefault, noteUse, remove, toggleFavorite, writeText } from "./changes";
import { SAMPLE_PERSONAS } from "./samples";
import { storedPersonas } from "./stored-personas";

/**
 * The first id becomes the default and all ids are recent, in the order given. `old` is a field
 * that the store doesn't know, there to show that a change carries it along.
 */
const stored = (...ids: (string | number)[]) =>
  JSON.stringify({ personas: ids.map((id) => ({ id, name: `P${id}`, old: "field" })), defaultId: ids[0], recent: ids });

/**
 * JSON.parse needs a text, so a device with nothing stored is read as JSON null.
 */
const read = (device: ReturnType<typeof memoryStore>) =>
  readPersonaStore(JSON.parse(device.read(PERSONAS_KEY) ?? "null"));

it("a page that was left open changes only what the member changes there", () => {
  const device = memoryStore({ [PERSONAS_KEY]: stored("a") });
  const page = storedPersonas(SAMPLE_PERSONAS, device);
  page.now();
  // Stands for another tab that adds "b" after this page has read the store. The star has to land
  // on the new list, or "b" would be lost.
  device.write(PERSONAS_KEY, stored("a", "b"));
  expect(page.change(toggleFavorite("a"))).toBe(true);
  expect(read(device)?.personas).toMatchObject([{ id: "a", favorite: true, old: "field" }, { id: "b" }]);

  // Now "a" is gone. Neither starring nor copying it may bring it back.
  device.write(PERSONAS_KEY, stored("z"));
  page.change(toggleFavorite("a"));
  page.change(duplicate("a", new Date()));
  expect(read(device)?.personas.map(({ id }) => id)).toEqual(["z"]);
});

it("a change that found no room stays visible and is stored with the next one, but never for another member", () => {
  let isFull = true;
  const inner = memoryStore({ [PERSONAS_KEY]: stored("a"), [OWNER_KEY]: "one" });
  // A full device answers false and leaves `inner` as it was. `isFull` is looked up at each write,
  // so the test can make room halfway.
  const device = { ...inner, write: (key: string, text: string) => !isFull && inner.write(key, text) };
  const page = storedPersonas(null, device);
  expect(page.change(writeText("a", "notes", "mine"))).toBe(false);
  expect(page.now()?.personas[0]?.notes).toBe("mine");
  isFull = false;
  // The refused note is replayed before the star, so this one write stores both.
  page.change(toggleFavorite("a"));
  expect(read(inner)?.personas[0]).toMatchObject({ notes: "mine", favorite: true });

  isFull = true;
  // `add` takes its refused change off the list again, so no copy shows and one persona remains.
  page.add(duplicate("a", new Date()));
  expect(page.now()?.personas).toHaveLength(1);
  page.change(writeText("a", "notes", "secret"));
  // The next `now()` sees another owner and drops the refused "secret", which leaves the stored
  // "mine".
  inner.write(OWNER_KEY, "two");
  expect(page.now()?.personas[0]?.notes).toBe("mine");
});

it("samples are stored with the first change", () => {
  const device = memoryStore();
  const page = storedPersonas(SAMPLE_PERSONAS, device);
  expect(page.now()?.personas).toHaveLength(5);
  // Showing the samples must not store them.
  expect(device.read(PERSONAS_KEY)).toBeNull();
  page.change(toggleFavorite(1));
  // Samples 0 and 2 start as favorites; starring 1 makes it the first three.
  expect(read(device)?.personas.map(({ favorite }) => favorite)).toEqual([true, true, true, false, false]);
});

it.each([
  ["an example", { id: 3 }, 3],
  ["an example that was edited and saved", { id: "server-1", formerId: 3 }, 3],
  ["a copy that was saved", { id: "server-2", formerId: 1_767_225_600_000 }, null],
  ["a new persona", { id: "server-3" }, null],
])("only samples have a sample portrait: %s", (_, ids, portrait) =>
  expect(looksOf(readPersona({ ...ids, portrait: 3 })).portrait).toBe(portrait),
);

it("the next persona becomes the default when that one is removed, and a copy is independent of its original", () => {
  const two = readPersonaStore(JSON.parse(stored("a", 7)));
  if (!two) throw new Error("The store is readable.");
  // "a" was the default and the first recent one, so both pass to 7; removing 7 too leaves a null
  // default.
  const one = remove("a")(two);
  expect(one).toMatchObject({ defaultId: 7, recent: [7] });
  expect(remove(7)(one)).toEqual({ personas: [], defaultId: null, recent: [] });
  // The copy takes its id from the date, 5000 ms here, and goes to the end without becoming the
  // default.
  const copied = duplicate(7, new Date(5000))(makeDefault(7)(two));
  expect(copied).toMatchObject({
    defaultId: 7,
    personas: [{}, {}, { id: 5000, name: "P7 (Copy)", favorite: false, old: "field" }],
  });
  // Recent was "a", 7; using 7 moves it to the front instead of listing it twice.
  expect(noteUse(7)(two).recent).toEqual([7, "a"]);
});

it("a search looks at names, descriptions and tags, and recent personas come in their order", () => {
  const found = (filter: "all" | "recent" | "favorites", search = "") =>
    personasToShow({ ...SAMPLE_PERSONAS, recent: [3, 1, 3] }, filter, search).map(({ id }) => id);
  // "NOBLE" matches Isolde's tag whatever the case, and the second 3 among the recent ids is
  // dropped.
  expect([found("all", "NOBLE"), found("recent"), found("favorites"), found("recent", "xyz")]).toEqual([
    [2],
    [3, 1],
    [0, 2],
    [],
  ]);
});

it.each([
  ["deleted", ""],
  ["rewritten", "Sings."],
])("notes that were %s on one device stay so when another one changes the persona", (_, notes) => {
  const ayla = { id: "p", name: "Ayla", description: "Shy.", notes: "Hums at night.", updated: "1" };
  const store = readPersonaStore({ personas: [ayla] });
  if (!store) throw new Error("The store is readable.");
  const here = writeText("p", "notes", notes)(store);
  // Stands for a text edit on the other device: `updated` moves from "1" to "2", and `over` holds
  // the former value.
  const brave = { description: "Brave.", updated: "2", over: ["1"] };
  const edited = { ...store, personas: store.personas.map((each) => ({ ...each, ...brave })) };
  for (const there of [toggleFavorite("p")(store), writeText("p", "preferences", "Slow.")(store), edited]) {
    // Either device may be the one that joins, so each pair has to give the same result in both
    // orders.
    for (const sides of [
      [here, there],
      [there, here],
    ]) {
      const [own = "", theirs = ""] = sides.map((side) => JSON.stringify(side));
      const joined = readPersonaStore(JSON.parse(join(PERSONAS_KEY, own, theirs)?.value ?? "null"));
      const { description, preferences } = there.personas[0] as Fields;
      expect(joined?.personas).toMatchObject([{ notes, description, ...(preferences ? { preferences } : {}) }]);
    }
  }
});
