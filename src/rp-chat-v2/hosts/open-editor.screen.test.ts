/*
 * Runs the app in a browser and checks what becomes of an open editor when the story changes
 * beneath it. `stored` plays the service: a test changes it and calls `app.model.refresh()`, as if
 * another device had saved something. `trouble` disturbs a named call to the service. Forms are
 * submitted without waiting, so the tests poll until the dialog has gone or a message appears.
 */
import { expect, test } from "vitest";
import { page, userEvent } from "vitest/browser";
import { openTestApp } from "../app/test-app";

test.each([["cast"], ["relationships"]])(
  "on a wide screen, an editor of the %s stays open while the story goes on",
  async (route) => {
    await page.viewport(1280, 800);
    const characters = ["Ines", "Wren"].map((name) => ({ id: name, name }));
    const items = [{ id: "pair", a: "Ines", b: "Wren" }];
    const { app, root } = await openTestApp({ world_bible: { characters }, relationship: { items } });
    app.navigate(route);
    await page.getByRole("button", { name: /Wren/ }).first().click();
    await page.getByRole("button", { name: /^Edit/ }).first().click();
    // Looks the dialog up anew each time, so a dialog that the refresh had replaced by a closed
    // one would be noticed.
    const editor = () => root.querySelector<HTMLDialogElement>(".module-dialog")?.open;
    expect(editor()).toBe(true);
    await app.model.refresh();
    expect(editor()).toBe(true);
  },
);

test("an entry that another device has deleted comes back when its open editor is saved", async () => {
  const facts = [{ id: "f1", title: "Ines lies.", summary: "About the boat.", restricted: false }];
  const { app, root, find, stored } = await openTestApp({ knowledge: { facts } });
  app.navigate("knowledge");
  await page.getByRole("button", { name: /^Edit/ }).first().click();
  await userEvent.fill(find(".module-dialog [name=title]"), "Ines lies to everybody.");
  // The fact is gone from the service while its editor is open. The save has to bring back the
  // entire entry, including the summary that the member never touched.
  stored.state.knowledge = {};
  await app.model.refresh();
  find<HTMLFormElement>(".module-dialog form").requestSubmit();
  await expect.poll(() => root.querySelector(".module-dialog")).toBeNull();
  expect(stored.state.knowledge?.facts).toMatchObject([
    { title: "Ines lies to everybody.", summary: "About the boat." },
  ]);
});

test("an open editor shows what other devices save, and is only refused if it would replace a text that it hasn't shown", async () => {
  const fact = { id: "f1", title: "Ines lies.", summary: "About the boat.", restricted: false };
  const { app, root, find, stored } = await openTestApp({ knowledge: { facts: [fact] } });
  const summary = () => find<HTMLTextAreaElement>(".module-dialog [name=summary]");
  const save = () => find<HTMLFormElement>(".module-dialog form").requestSubmit();
  const savedElsewhere = async (words: string) => {
    // Starts from the first `fact` each time, so this sets the title back too. In the second round
    // that is no conflict, since the member has changed only the summary by then.
    stored.state.knowledge = { facts: [{ ...fact, summary: words }] };
    await app.model.refresh();
  };
  app.navigate("knowledge");
  await page.getByRole("button", { name: /^Edit/ }).first().click();
  await userEvent.fill(find(".module-dialog [name=title]"), "Ines lies to everybody.");
  await savedElsewhere("About the boat, and the man.");
  // Only the title was edited so far, so the summary field has taken the words from elsewhere.
  // Adding to its present value therefore keeps them, and the save goes through.
  await userEvent.fill(summary(), `${summary().value} Twice.`);
  save();
  await expect.poll(() => root.querySelector(".module-dialog")).toBeNull();
  expect(stored.state.knowledge?.facts).toMatchObject([{ summary: "About the boat, and the man. Twice." }]);

  await page.getByRole("button", { name: /^Edit/ }).first().click();
  await userEvent.fill(summary(), "About the boat.");
  // This time the member has already typed in the same field. The summary as opened, the member's
  // and this one are three different texts, so neither can replace the other.
  await savedElsewhere("A whole evening's words.");
  save();
  await expect.poll(() => find(".module-fault").textContent).toContain("Reopen it before saving.");
  // After the refusal the member's words are still in the field, and the other device's are shown
  // beside them.
  expect(summary().value).toBe("About the boat.");
  expect(find(".saved-words dd").textContent).toBe("A whole evening's words.");
});

test("a module says that a change waits for the connection only as long as it does", async () => {
  const { app, find, trouble } = await openTestApp({ knowledge: { facts: [{ id: "f1", title: "Ines lies." }] } });
  app.navigate("knowledge");
  // Set before the deletion, so that its save fails and the change has to wait.
  trouble.set("save_state", "before");
  await page
    .getByRole("button", { name: /^Delete/ })
    .first()
    .click();
  find<HTMLFormElement>(".module-dialog form").requestSubmit();
  const said = () => find(".module-notice").textContent;
  await expect.poll(said).toBe(app.model.texts.later);
  await app.model.save();
  // Read without polling: the notice must be gone by the time the save is done.
  expect(said()).toBe("");
});

test("a new memory whose save got no answer is stored once, even if it is edited before the story is read", async () => {
  const { app, root, find, stored, trouble } = await openTestApp({});
  app.navigate("memories");
  // The service keeps the memory, but the app doesn't hear of it and still knows it by the id
  // "new".
  trouble.set("add_memory", "after");
  await app.model.change(({ memories }) => {
    memories.push({
      ...{ id: "new", title: "The bell", text: "It rang.", source: "manual", archived: false, isPrivate: false },
      ...{ whoRemembers: ["p1"], participants: [], lockedFields: [] },
    });
  });
  await page.getByRole("button", { name: /^Edit/ }).first().click();
  await userEvent.fill(find(".module-dialog [name=summary]"), "It rang twice.");
  find<HTMLFormElement>(".module-dialog form").requestSubmit();
  await expect.poll(() => root.querySelector(".module-dialog")).toBeNull();
  // An array has to match in length too, so a second copy of the memory would fail here.
  expect(stored.memories).toMatchObject([{ title: "The bell", what_happened: "It rang twice." }]);
});
