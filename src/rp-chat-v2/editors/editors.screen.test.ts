import { expect, test } from "vitest";
import { type Fields, recordsOf } from "../../kit/read";
import { openedApp } from "../app/app-double";

const CAST = [
  { id: "c1", name: "Mara" },
  { id: "library:7", name: "Finch" },
];

function editEntry(press: (action: string) => void, entry: string): void {
  press(`entry-menu:${entry}`);
  press(`edit-entry:${entry}`);
}

const itemsOf = (state: Record<string, Fields>, document: string, list: string) => recordsOf(state[document]?.[list]);

test("a memory is added once, whatever happens on the way, and edited in the member's words", async () => {
  const { app, press, answer, find, isAsking, stored, titles, trouble, said } = await openedApp({
    world_bible: { characters: CAST },
  });
  app.navigate("memories");
  press("add-entry:memories");
  trouble.set("add_memory", "after");
  answer({ title: "The promise", text: "Before dawn.", whoRemembers: "Mara, a stranger", memoryType: "Promise" });
  await expect.poll(said).toBe(app.model.words.later);
  expect(isAsking()).toBe(false);
  editEntry(press, `memories:${app.model.data.memories[0]?.id}`);
  answer({ title: "A promise" });
  await expect.poll(said).toBe("Entry saved to your account");
  expect(titles()).toEqual(["A promise"]);
  expect(stored.memories[0]).toMatchObject({ who_remembers: ["Mara", "a stranger"], memory_type: "Promise" });

  // Continuity knows people by their id; the member reads and writes names.
  Object.assign(stored.memories[0] ?? {}, {
    who_remembers: ["c1"],
    who_involved: ["library:7"],
    what_happened: "At the well.",
  });
  await app.model.refresh();
  app.render();
  editEntry(press, `memories:${app.model.data.memories[0]?.id}`);
  expect(find<HTMLInputElement>("#field-whoRemembers").value).toBe("Mara");
  answer({ whoRemembers: "Mara, Robin" });
  await expect.poll(() => stored.memories[0]?.who_remembers).toEqual(["c1", "Robin"]);
  expect(stored.memories[0]).toMatchObject({ who_involved: ["library:7"], what_happened: "At the well." });
});

test("an entry keeps what continuity wrote while its editor was open, and is the member's from then on", async () => {
  const entry = { id: "e", title: "The mill", description: "Burnt.", authorship: "automatic" };
  const { app, press, answer, stored } = await openedApp({ world_bible: { locations: [entry] } });
  app.navigate("bible/6");
  editEntry(press, "bible-6:e");
  stored.state.world_bible = { locations: [{ ...entry, description: "Rebuilt." }] };
  await app.model.refresh();
  answer({ title: "The old mill" });
  await expect
    .poll(() => itemsOf(stored.state, "world_bible", "locations"))
    .toMatchObject([{ title: "The old mill", description: "Rebuilt.", authorship: "manual" }]);
});

test("a fact stays a fact when its title changes, and moves when the member says so", async () => {
  const { app, press, answer, stored } = await openedApp({ knowledge: { facts: [{ id: "f", title: "A forgery" }] } });
  app.navigate("knowledge");
  editEntry(press, "knowledge:f");
  answer({ title: "The letter is forged", text: "Too new." });
  await expect
    .poll(() => itemsOf(stored.state, "knowledge", "facts"))
    .toMatchObject([{ title: "The letter is forged" }]);
  await expect.poll(() => app.state.dialog).toBeNull();
  editEntry(press, "knowledge:f");
  answer({ classification: "Suspicion" });
  await expect.poll(() => itemsOf(stored.state, "knowledge", "suspicions")).toHaveLength(1);
  expect(itemsOf(stored.state, "knowledge", "facts")).toEqual([]);
});

test("no two characters share a name, and one from the library can be edited", async () => {
  const { app, press, answer, said, stored, isAsking } = await openedApp({ world_bible: { characters: CAST } });
  app.navigate("cast");
  press("add-cast");
  answer({ name: " mara " });
  await expect.poll(said).toBe("That character already exists; edit the existing identity instead.");
  expect([isAsking(), app.model.data.cast.length]).toEqual([true, 2]);
  app.navigate("cast");
  press("edit-cast:library:7");
  answer({ name: "finch", role: "Courier" });
  await expect
    .poll(() => itemsOf(stored.state, "world_bible", "characters"))
    .toMatchObject([{ name: "Mara" }, { id: "library:7", name: "finch", role: "Courier" }]);
});

test("a relationship joins two different people once, also one who has left", async () => {
  const { app, press, answer, said, stored, find } = await openedApp({
    world_bible: { characters: CAST },
    relationship: { items: [{ id: "r", a: "c1", b: "library:7", unresolvedHurt: "The letter" }] },
  });
  app.navigate("relationships");
  press("add-relationship");
  answer({ a: "c1", b: "c1" });
  await expect.poll(said).toBe("Choose two different people.");
  answer({ a: "library:7", b: "c1" });
  await expect.poll(said).toBe("This pair already has a live relationship.");

  app.navigate("cast");
  press("edit-cast:library:7");
  press("remove-cast:library:7");
  answer();
  await expect.poll(() => itemsOf(stored.state, "world_bible", "characters")).toHaveLength(1);
  // The page's own memory of who left is gone with the next read.
  await app.model.refresh();
  app.navigate("relationships");
  expect(find(".relationship-card h3").textContent).toBe("Mara & Finch");
  press("edit-relationship:r");
  expect(find<HTMLSelectElement>("#field-b").selectedOptions[0]?.text).toBe("Finch");
  answer({ hurt: "Forgiven" });
  await expect
    .poll(() => itemsOf(stored.state, "relationship", "items"))
    .toMatchObject([{ b: "library:7", hurt: "Forgiven", unresolvedHurt: "Forgiven" }]);
});

test("what was typed into an editor outlasts its closing, until it is saved or discarded", async () => {
  const { app, press, answer, find, stored, root, trouble, refuse, said } = await openedApp({
    world_bible: { characters: CAST },
  });
  const role = () => find<HTMLInputElement>("#field-role");
  const type = (text: string) => {
    role().value = text;
    role().dispatchEvent(new InputEvent("input", { bubbles: true }));
  };
  app.navigate("cast");
  press("edit-cast:c1");
  type("Keeper of the mill");
  press("close-dialog");
  press("edit-cast:c1");
  expect(role().value).toBe("Keeper of the mill");
  find('#dialog-form [type="reset"]').click();
  expect(role().value).toBe("");
  type("Keeper");
  app.navigate("control");
  app.navigate("cast");
  press("edit-cast:c1");
  answer();
  await expect.poll(() => itemsOf(stored.state, "world_bible", "characters")[0]?.role).toBe("Keeper");
  await expect.poll(() => app.state.dialog).toBeNull();
  press("edit-cast:c1");
  expect(root.querySelector(".unsaved-notice")).toBeNull();

  // What is refused stays typed; what is only saved later is part of the story.
  app.navigate("cast");
  press("add-cast");
  type("Miller");
  refuse("save_state");
  answer({ name: "Ned" });
  await expect.poll(said).toBe("Not now.");
  expect([role().value, app.model.data.cast.length]).toEqual(["Miller", 2]);
  await expect.poll(() => find("#dialog-form").dataset.saving).toBeUndefined();
  trouble.set("save_state", "before");
  answer({ name: "Ned" });
  await expect.poll(said).toBe(app.model.words.later);
  press("add-cast");
  expect([role().value, app.model.data.cast.length]).toEqual(["", 3]);
});
