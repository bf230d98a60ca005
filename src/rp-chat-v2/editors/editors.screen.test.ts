import { expect, test } from "vitest";
import { openTestApp } from "../app/test-app";

test("editing an archived memory shows names, and keeps what continuity has written in the meantime", async () => {
  const characters = [
    { id: "c1", name: "Mara" },
    { id: "library:7", name: "Finch" },
  ];
  const { app, press, answer, find, stored, said } = await openTestApp({ world_bible: { characters } });
  // Written with the stored field names, such as what_happened and who_remembers, which differ
  // from the names that the editor's form uses.
  const memory = {
    id: "m",
    title: "The promise",
    what_happened: "Before dawn.",
    who_remembers: ["c1"],
    who_involved: ["library:7"],
    current_relevance: "archived",
  };
  stored.memories.push(memory);
  await app.model.refresh();
  app.navigate("memories/archived");
  press("memory-menu:m");
  press("edit-memory:m");
  // Continuity stores people by their id. The member reads and writes names.
  expect(find<HTMLInputElement>("#field-whoRemembers").value).toBe("Mara");
  // Replaces the memory while its editor is open. The answer below doesn't touch the text, so "At
  // the well." has to survive the save.
  stored.memories[0] = { ...memory, what_happened: "At the well." };
  await app.model.refresh();
  answer({ whoRemembers: "Mara, Robin", where: "The mill", emotion: "Mixed" });
  await expect.poll(said).toBe("Entry saved to your account");
  // "Mara" goes back to "c1" because she was stored by that id, and "Robin", who wasn't there
  // before, stays a plain name. Finch was not edited and keeps "library:7".
  expect(stored.memories).toMatchObject([
    {
      who_remembers: ["c1", "Robin"],
      who_involved: ["library:7"],
      what_happened: "At the well.",
      story_where: "The mill",
      emotional_weight: "Mixed",
      current_relevance: "archived",
    },
  ]);
});

test("an archived memory that another device has deleted is stored anew, and can be edited again", async () => {
  const { app, press, answer, find, stored, said } = await openTestApp();
  stored.memories = [{ id: "m", title: "The promise", current_relevance: "archived" }];
  await app.model.refresh();
  app.navigate("memories/archived");
  for (const text of ["At the well.", "At the mill."]) {
    // The id is read anew in each round, because the memory that the first round stores may have
    // another one.
    const [{ id = "" } = {}] = app.model.data.memories;
    press(`memory-menu:${id}`);
    press(`edit-memory:${id}`);
    // Deletes the memory behind the open editor, in the first round at least, so that the save
    // finds nothing to replace.
    if (id === "m") stored.memories = [];
    const field = find<HTMLTextAreaElement>("#dialog-form [name=text]");
    field.value = text;
    // Setting a value from code fires no event, so the input event that typing would cause is sent
    // by hand.
    field.dispatchEvent(new InputEvent("input", { bubbles: true }));
    answer();
    await expect.poll(() => find<HTMLDialogElement>("dialog").open).toBe(false);
    // toMatchObject also compares the length of an array, so a second copy of the memory would
    // fail here.
    expect([said(), stored.memories]).toMatchObject(["Entry saved to your account", [{ what_happened: text }]]);
  }
});

test("an editor shows what another device has just saved before it replaces that", async () => {
  const event = { id: "e", title: "Arrival", text: "By road." };
  const { app, press, answer, stored } = await openTestApp({ world_bible: { story_timeline: [event] } });
  app.navigate("date");
  press("edit-key-event:e");
  // The same field changes on both sides: it was "By road." on opening, is now stored with the
  // rain added, and the form is about to send "By boat."
  stored.state.world_bible = { story_timeline: [{ ...event, text: "By road, in the rain." }] };
  answer({ text: "By boat." });
  await expect.poll(() => document.querySelector(".app-dialog")?.textContent).toContain("By road, in the rain.");
  // The submission must have stopped at showing the other text, without writing its own.
  expect(stored.state.world_bible).toMatchObject({ story_timeline: [{ text: "By road, in the rain." }] });
});

test("unsaved changes in an editor are kept when it closes, until they are saved or discarded", async () => {
  const timeline = [{ id: "e", title: "Arrival" }];
  const { app, press, answer, find, root, trouble, refuse, said } = await openTestApp({
    world_bible: { story_timeline: timeline },
  });
  const details = () => find<HTMLTextAreaElement>("#field-text");
  const type = (text: string) => {
    details().value = text;
    details().dispatchEvent(new InputEvent("input", { bubbles: true }));
  };
  const events = () => app.model.data.timeline.map(({ title, text }) => [title, text]);
  app.navigate("date");
  press("edit-key-event:e");
  type("By the mill road");
  press("close-dialog");
  press("edit-key-event:e");
  expect(details().value).toBe("By the mill road");
  // Resetting discards the kept text and returns to the stored event, which has a title only,
  // hence the empty field.
  find('#dialog-form [type="reset"]').click();
  expect(details().value).toBe("");
  type("By boat");
  // Leaves the screen without closing the editor first; the typed text has to outlast that too.
  app.navigate("control");
  app.navigate("date");
  press("edit-key-event:e");
  answer();
  await expect.poll(said).toBe("Saved to your account");
  expect(events()).toEqual([["Arrival", "By boat"]]);
  press("edit-key-event:e");
  expect(root.querySelector(".unsaved-notice")).toBeNull();

  // A refused event stays in its form. One that can only be saved later is already part of the story.
  app.navigate("date");
  press("add-key-event");
  type("Two days of it");
  // First kind of failure: the save is refused, so the form keeps its text and the list still has
  // one event.
  refuse("save_state");
  answer({ title: "Rain" });
  await expect.poll(said).toBe("Not now.");
  expect([details().value, events().length]).toEqual(["Two days of it", 1]);
  // The form is marked while it saves. Submitting again has to wait until the mark is gone.
  await expect.poll(() => find("#dialog-form").dataset.saving).toBeUndefined();
  // Second kind of failure: the save is put off. The event counts as added, so the list has two
  // and the next new editor opens empty.
  trouble.set("save_state", "before");
  answer({ title: "Rain" });
  await expect.poll(said).toBe(app.model.texts.later);
  press("add-key-event");
  expect([details().value, events().length]).toEqual(["", 2]);
});

test("typing on during a save, or opening the editor again, loses no text and adds nothing twice", async () => {
  const { app, press, answer, find, isAsking, said, hold } = await openTestApp();
  const type = (name: string, text: string) => {
    const field = find<HTMLInputElement>(`#dialog-form [name=${name}]`);
    field.value = text;
    field.dispatchEvent(new InputEvent("input", { bubbles: true }));
  };
  const events = () => app.model.data.timeline.map(({ title, text }) => [title, text]);
  app.navigate("date");
  press("add-key-event");
  type("title", "Arrival");
  // Holds the save back until letGo is called, which leaves time to type while it is under way.
  let letGo = hold();
  answer();
  type("text", "By boat");
  letGo();
  await expect.poll(said).toBe("Saved to your account");
  // The dialog stays open with the later text, while the event has only what was submitted: a
  // title and no text.
  expect([isAsking(), find<HTMLTextAreaElement>("#field-text").value, events()]).toEqual([
    true,
    "By boat",
    [["Arrival", ""]],
  ]);
  await expect.poll(() => find("#dialog-form").dataset.saving).toBeUndefined();
  // The second submission must fill in the event that the first one added, so the list still has a
  // single entry.
  answer();
  await expect.poll(isAsking).toBe(false);
  expect([events(), app.model.data.formDrafts]).toEqual([[["Arrival", "By boat"]], {}]);

  press("add-key-event");
  type("title", "Rain");
  letGo = hold();
  answer();
  press("close-dialog");
  press("add-key-event");
  // Submits the reopened editor while the first save is still held. Both submissions carry "Rain",
  // and only one such event may result.
  answer();
  letGo();
  await expect.poll(isAsking).toBe(false);
  expect([
    events()
      .map(([title]) => title)
      .sort(),
    app.model.data.formDrafts,
  ]).toEqual([["Arrival", "Rain"], {}]);
});

test.each(["closed while it is saved", "closed after it was saved", "opened from the list before it was saved"])(
  "text that is typed into a new event during its save belongs to that event: %s",
  async (editor) => {
    const { app, press, answer, find, isAsking, said, hold } = await openTestApp();
    const text = () => find<HTMLTextAreaElement>("#field-text");
    const type = (words: string) => {
      text().value = words;
      text().dispatchEvent(new InputEvent("input", { bubbles: true }));
    };
    const events = () => app.model.data.timeline;
    const edit = () => press(`edit-key-event:${events()[0]?.id}`);
    app.navigate("date");
    press("add-key-event");
    // The read before the save isn't delayed here, only the save itself.
    app.model.refresh = async () => {};
    const letGo = hold();
    answer({ title: "Arrival" });
    type("By boat");
    // In two of the cases the editor closes during the save; in the other it stays open until the
    // save is done.
    if (editor !== "closed after it was saved") press("close-dialog");
    if (editor.startsWith("opened")) {
      // The new event has to be in the model, and the list drawn again, before its edit button can
      // be pressed. The save itself is still held at this point.
      await expect.poll(events, { timeout: 3000 }).toHaveLength(1);
      app.render();
      edit();
    }
    letGo();
    await expect.poll(said).toBe("Saved to your account");
    // Depends on whether a dialog is open, not on the name of the case. Where one is, it must hold
    // the text and gets some more before it closes.
    if (isAsking()) {
      expect(text().value).toBe("By boat");
      type("By boat, at night");
      press("close-dialog");
    }
    press("add-key-event");
    // An editor for another new event must start empty and not be marked as saving: the late text
    // belongs to the event already made.
    expect([text().value, find("#dialog-form").dataset.saving]).toEqual(["", undefined]);
    press("close-dialog");
    edit();
    // Matches a part of the text, so it holds both for "By boat" and for the longer "By boat, at
    // night".
    expect(text().value).toMatch("By boat");
    answer();
    await expect.poll(isAsking).toBe(false);
    expect([events().length, app.model.data.formDrafts]).toEqual([1, {}]);
  },
);
