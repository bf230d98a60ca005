/*
 * Drives the tool forms in an opened test app and checks that what a member types is saved, kept
 * as a draft or put to them as a conflict. The tests fill fields by script, submit the form and
 * then compare what it shows with the model and with `stored`. Writing to `stored` directly plays
 * the part of another device, and the app learns of it only by a refresh or a save. Saves are
 * asynchronous, so their outcome is polled. Empty `formDrafts` mean that nothing typed is left
 * unsaved.
 */
import { expect, test } from "vitest";
import { openTestApp } from "../app/test-app";
import { currentPersona } from "../model/persona";
import { CONFLICTS_DRAFT } from "../model/text-conflicts";

/**
 * Reads what the form would submit, so boxes that aren't ticked and fields without a name are
 * absent. Of several fields with one name, the last wins.
 */
const shown = (form: HTMLFormElement) => Object.fromEntries(new FormData(form));

/** Gives each field a value of its own. */
function fillAll(form: HTMLFormElement): void {
  // The position counts buttons and fieldsets too, although they are skipped below. So the numbers
  // in the values have gaps, but no two text fields get the same words.
  for (const [at, field] of [...form.elements].entries()) {
    // Moves every list off its present choice: from the first option to the second, and from any
    // other to the first. A list left as it was couldn't show whether its choice is saved.
    if (field instanceof HTMLSelectElement) field.selectedIndex = field.selectedIndex === 0 ? 1 : 0;
    else if (field instanceof HTMLTextAreaElement) field.value = `Words ${at}`;
    else if (!(field instanceof HTMLInputElement)) continue;
    else if (field.type === "radio" || field.type === "checkbox") field.checked = true;
    else field.value = field.type === "number" ? `0.${at + 3}` : `Words ${at}`;
    // A value that a script sets fires no event, so the form would not learn of the change. The
    // event bubbles so that listeners further up hear it as well.
    field.dispatchEvent(new Event("input", { bubbles: true }));
  }
}

// The second text is the start of the route at which the saved form is found again. A new event
// gets an id on saving, so its form is reached by an edit link that begins with `timeline/edit:`.
test.each([
  ["scene", "scene"],
  ["persona/", "persona/"],
  ["pov", "pov"],
  ["ai", "ai"],
  ["advanced", "advanced"],
  ["timeline/new", "timeline/edit:"],
])("each field of the form at %s is saved under its own name", async (route, back) => {
  // What was typed is read back from the form before it is submitted, so the comparison at the end
  // uses the values that the fields really accepted, such as 0.5 for a number field at position 2.
  const { app, root, calls, find } = await openTestApp();
  app.navigate(route);
  fillAll(find("form"));
  const typed = shown(find("form"));
  find<HTMLFormElement>("form").requestSubmit();
  await expect.poll(() => calls.filter((call) => /^(save_state|update_rp)/.test(call))).not.toEqual([]);
  await expect.poll(() => app.model.data.formDrafts).toEqual({});
  // Takes the story from the store again, so that the form below shows what was saved and not what
  // is still in memory.
  await app.model.refresh();
  // The link has to be read while the page that follows the save is still shown. Where there is
  // none, `back` itself is the route.
  const edit = root.querySelector<HTMLElement>(`[data-route^="${back}"]`)?.dataset.route;
  // The detour makes the app draw the form anew. Without it, the old fields could still hold the
  // typed values.
  app.navigate("group/story");
  app.navigate(edit ?? back);
  expect(shown(find("form"))).toEqual(typed);
});

// The mode decides which field holds the date: `day` for a set date, `custom` for a custom
// calendar.
test.each([
  ["Set a date", "day", "2026-05-04"],
  ["Custom calendar", "custom", "14 Moonfall"],
])("the story's date is saved with either calendar: %s", async (mode, name, date) => {
  const { app, calls, find } = await openTestApp();
  app.navigate("date");
  // The mode comes first in the object and so is set first, which brings up the calendar to which
  // the date field belongs.
  for (const [field, value] of Object.entries({ mode, [name]: date })) {
    find<HTMLInputElement>(`form [name=${field}]`).value = value;
    find(`form [name=${field}]`).dispatchEvent(new Event("input", { bubbles: true }));
  }
  find<HTMLFormElement>("form").requestSubmit();
  await expect.poll(() => calls).toContain("save_state scene");
  await expect.poll(() => app.model.data.formDrafts).toEqual({});
  await app.model.refresh();
  app.navigate("group/story");
  app.navigate("date");
  expect(shown(find("form"))).toMatchObject({ mode, [name]: date });
});

const type = (field: HTMLInputElement, text: string) => {
  field.value = text;
  field.dispatchEvent(new Event("input", { bubbles: true }));
};
/**
 * Gives null while no dialog is open, so it serves both to wait for a question and to prove that
 * none was asked.
 */
const question = () => document.querySelector(".app-dialog");
/**
 * `data-close` declines and `data-confirm` agrees. Without an open dialog the call does nothing,
 * so tests wait for the question first.
 */
const answer = (control: string) => question()?.querySelector<HTMLElement>(`[${control}]`)?.click();

test("a form asks before it replaces another device's text, also after a detour, and merges lists", async () => {
  const { app, find, stored, said } = await openTestApp({ scene: { description: "Fog.", threads: ["Find the key"] } });
  const field = (name: string) => find<HTMLInputElement>(`#scene [name=${name}]`);
  const save = () => find<HTMLFormElement>("#scene").requestSubmit();
  app.navigate("scene");
  // The field `scenario` is stored as the scene's `description`.
  type(field("scenario"), "Fog, mended.");
  type(field("threads"), "Find the key\nAsk Noor");
  stored.state.scene = { description: "A whole evening's words.", threads: ["Find the key", "Lock the door"] };
  // The form is left, the story is reloaded and the form is opened again. The draft must still
  // know that it began from "Fog."; if it took the reloaded text as its start, the save would
  // replace that text without asking.
  app.navigate("group/story");
  await app.model.refresh();
  app.navigate("scene");
  save();
  await expect.poll(() => question()?.textContent).toContain("A whole evening's words.");
  answer("data-close");
  // Declining ends the save without storing anything. The form must be free again, or the second
  // `save` below would have no effect.
  await expect.poll(() => find("#scene").dataset.saving).toBeUndefined();
  expect(field("scenario").value).toBe("Fog, mended.");
  expect(stored.state.scene).toMatchObject({ description: "A whole evening's words." });
  save();
  await expect.poll(question).not.toBeNull();
  answer("data-confirm");
  await expect.poll(said).toBe("Saved to your account");
  // The description has one winner, but the list is merged. Both sides began with "Find the key";
  // the member added "Ask Noor" and the other device "Lock the door", so all three stay, with the
  // member's own line before the other's.
  expect(stored.state.scene).toMatchObject({
    description: "Fog, mended.",
    threads: [{ title: "Find the key" }, { title: "Ask Noor" }, { title: "Lock the door" }],
  });
  // The open form has to show the merged list too. Otherwise the next save would seem to remove
  // "Lock the door".
  expect([field("threads").value, app.model.data.formDrafts]).toEqual(["Find the key\nAsk Noor\nLock the door", {}]);
});

test("a form tells members about their unsaved changes when they come back, and they can discard them", async () => {
  const { app, find, root, stored } = await openTestApp({ scene: { date: { mode: "Set a date", era: "2024-05-01" } } });
  const notice = () => root.querySelector(".unsaved-notice")?.textContent;
  const comeBack = () => {
    app.navigate("group/story");
    app.navigate("date");
  };
  app.navigate("date");
  type(find("#date [name=mode]"), "Custom calendar");
  type(find("#date [name=custom]"), "14 Moonfall");
  // Typing alone brings no notice; it appears only when the member returns to a form with a draft.
  expect(notice()).toBeUndefined();
  comeBack();
  expect([find<HTMLInputElement>("#date [name=custom]").value, notice()]).toEqual([
    "14 Moonfall",
    "Your unsaved changes are back. Discard them",
  ]);
  find(".unsaved-notice button").click();
  expect(find<HTMLInputElement>("#date [name=mode]").value).toBe("Set a date");
  // Discarding restores the stored mode, and with it the day field, which the custom calendar had
  // hidden.
  expect([find("#date [name=day]").checkVisibility(), notice(), app.model.data.formDrafts]).toEqual([
    true,
    undefined,
    {},
  ]);

  // Text that the story holds by now no longer counts as unsaved.
  type(find("#date [name=day]"), "2024-05-03");
  // The other device stores the very date that was typed, so after the refresh the draft differs
  // in nothing and is dropped.
  stored.state.scene = { date: { mode: "Set a date", era: "2024-05-03" } };
  app.navigate("group/story");
  await app.model.refresh();
  app.navigate("date");
  expect([notice(), app.model.data.formDrafts]).toEqual([undefined, {}]);
});

test("switching to another part of the persona's form keeps what is typed, without a notice", async () => {
  const { app, find, root, press } = await openTestApp();
  app.navigate("persona/");
  const field = find<HTMLInputElement>("[name=role]");
  type(field, "Keeper of the light");
  // Leaving a form and returning brings the notice, as the test above shows. A change of filter
  // must not count as such a return.
  for (const action of ["filter:General", "filter:Appearance", "filter:Background", "filter:All"]) {
    press(action);
    expect([find("[name=role]"), root.querySelector(".unsaved-notice")]).toEqual([field, null]);
  }
});

// Merging the two parts separately could pair "Custom calendar" with "2024-05-03", a date that
// neither side chose. So the question names both parts together, and the answer replaces both.
test("the date and its calendar are one answer: they stay together when another device changes them", async () => {
  const date = { mode: "Set a date", era: "2024-05-01" };
  const { app, find, stored, said } = await openTestApp({ scene: { date } });
  app.navigate("date");
  type(find("#date [name=day]"), "2024-05-03");
  stored.state.scene = { date: { mode: "Custom calendar", era: "14 Moonfall" } };
  await app.model.refresh();
  // The refresh brings in a custom calendar, but the open form keeps the mode that goes with the
  // typed day.
  expect(find("#date [name=day]").checkVisibility()).toBe(true);
  find<HTMLFormElement>("#date").requestSubmit();
  await expect.poll(() => question()?.textContent).toContain("Custom calendar · 14 Moonfall");
  answer("data-confirm");
  await expect.poll(said).toBe("Saved to your account");
  expect(stored.state.scene).toMatchObject({ date: { mode: "Set a date", era: "2024-05-03" } });
});

test("changing the calendar back and forth never asks about a change from elsewhere", async () => {
  const date = { mode: "Set a date", era: "2024-05-01" };
  const { app, find, stored } = await openTestApp({ scene: { date, story_time: "14:30" } });
  app.navigate("date");
  // Two saves in a row from one open form: the second must start from what the first has stored,
  // or the form's own change would look like one from elsewhere.
  for (const [mode, phase] of [
    ["Unknown", "Evening"],
    ["Set a date", "Night"],
  ] as const) {
    type(find("#date [name=mode]"), mode);
    type(find("#date [name=phase]"), phase);
    // "Unknown" has no day to fill in, so a date is typed only for the set date.
    if (mode === "Set a date") type(find("#date [name=day]"), "2024-05-03");
    find<HTMLFormElement>("#date").requestSubmit();
    // If a question opens, its text is the polled value and the poll fails. It passes only when no
    // dialog is open and the save is over.
    await expect.poll(() => question()?.textContent ?? find("#date").dataset.saving).toBeUndefined();
    expect([stored.state.scene, app.model.data.formDrafts]).toMatchObject([{ date: { mode, phase } }, {}]);
  }
});

test("a form that is opened again during its save is still busy, and nothing is saved twice or undone", async () => {
  const { app, root, find, stored, said, hold } = await openTestApp({ scene: { threads: ["Find the key"] } });
  const submit = () => find<HTMLFormElement>(".tool-shell form").requestSubmit();
  const leaveAndComeBack = () => {
    // The route is read before leaving, since `navigate` changes it.
    const { route } = app.state;
    app.navigate("group/story");
    app.navigate(route);
  };
  app.navigate("timeline/new");
  type(find("[name=title]"), "The lamp goes out");
  // `hold` keeps the save from finishing until `release` is called, which leaves time to reopen
  // the form in between.
  let release = hold();
  submit();
  leaveAndComeBack();
  // This submit reaches the reopened form while the first save is still held. It has to be
  // ignored, or the timeline would hold two events.
  submit();
  release();
  await expect.poll(said).toBe("Saved to your account");
  expect([find(".event-detail h2").textContent, app.model.data.formDrafts]).toEqual(["The lamp goes out", {}]);
  expect(app.model.data.timeline).toHaveLength(1);

  app.navigate("scene");
  type(find("[name=threads]"), "Find the key\nAsk Noor");
  stored.state.scene = { threads: ["Find the key", "Lock the door"] };
  release = hold();
  submit();
  leaveAndComeBack();
  release();
  // Nothing on the page is being saved any more. Only then must the reopened form show the merged
  // list.
  await expect.poll(() => root.querySelector("[data-saving]")).toBeNull();
  const threads = "Find the key\nAsk Noor\nLock the door";
  expect([find<HTMLTextAreaElement>("[name=threads]").value, app.model.data.formDrafts]).toEqual([threads, {}]);
});

test("text that is typed while a new event is saved belongs to that event, and the next one begins empty", async () => {
  const { app, find, said, hold } = await openTestApp();
  const field = (name: string) => find<HTMLInputElement>(`.tool-shell form [name=${name}]`);
  const submit = () => find<HTMLFormElement>(".tool-shell form").requestSubmit();
  app.navigate("timeline/new");
  type(field("title"), "The lamp goes out");
  const release = hold();
  submit();
  // The focus is set so that the test can tell whether the end of the save takes the cursor away
  // from someone who is typing.
  field("text").focus();
  type(field("text"), "Fog, and");
  release();
  await expect.poll(said).toBe("Saved to your account");
  expect([field("title").value, field("text").value]).toEqual(["The lamp goes out", "Fog, and"]);
  expect(document.activeElement).toBe(field("text"));
  // The message can appear before the form is free again, and a submit in between would be
  // ignored.
  await expect.poll(() => find(".tool-shell form").dataset.saving).toBeUndefined();
  type(field("text"), "Fog, and one boat.");
  submit();
  await expect.poll(() => find(".event-text").textContent).toBe("Fog, and one boat.");
  // The second save has to change the event that the first one made, not add another.
  expect(app.model.data.timeline).toHaveLength(1);
  app.navigate("timeline/new");
  expect([field("title").value, field("text").value, app.model.data.formDrafts]).toEqual(["", "", {}]);
});

test("saving a new event asks nothing, even if the story's time has changed since it was begun", async () => {
  const { app, find, stored } = await openTestApp({ scene: { story_time: "Evening" } });
  app.navigate("timeline/new");
  type(find("[name=title]"), "The lamp goes out");
  type(find("[name=phase]"), "Night");
  // There is no refresh after this, so the app can notice the new time only while it saves.
  stored.state.scene = { story_time: "Dawn" };
  find<HTMLFormElement>(".tool-shell form").requestSubmit();
  // A question would put its text in place of the phase, so the poll reaches "Night" only if
  // nothing is asked.
  await expect.poll(() => question()?.textContent ?? app.model.data.timeline[0]?.phase).toBe("Night");
});

test("a form that is being saved when its page closes is kept, and replaces no newer text", async () => {
  const { app, find, hold, stored } = await openTestApp();
  app.navigate("scene");
  type(find("[name=location]"), "The mill");
  const release = hold();
  find<HTMLFormElement>("#scene").requestSubmit();
  window.dispatchEvent(new PageTransitionEvent("pagehide"));
  // A page that is being closed finishes the work that is already due, and nothing after that.
  for (let step = 0; step < 50; step += 1) await null;
  // The change is in the model and waits to be sent, although the save is still held.
  expect([app.model.isWaiting, app.model.data.location]).toEqual([true, "The mill"]);
  stored.state.scene = { location: "The tower" };
  release();
  // The store got a newer location during the hold. The member's words are put under the conflicts
  // draft instead of replacing it, so neither text is lost.
  await expect.poll(() => Object.values(app.model.data.formDrafts[CONFLICTS_DRAFT] ?? {})).toEqual(["The mill"]);
  expect(stored.state.scene).toEqual({ location: "The tower" });
});

test("the persona's details are saved, also in a story that names no persona", async () => {
  const { app, find, said, stored } = await openTestApp();
  // The story is made to name no persona before the form opens. Saving the details must leave it
  // so, which the last line checks.
  stored.conversation.persona_id = null;
  await app.model.refresh();
  app.navigate("persona/");
  type(find("[name=name]"), "Ada");
  type(find("[name=role]"), "Keeper");
  find<HTMLFormElement>("form").requestSubmit();
  await expect.poll(said).toBe("Saved to your account");
  await app.model.refresh();
  expect(currentPersona(app.model.data)).toEqual({ id: "", name: "Ada", role: "Keeper" });
  expect(stored.conversation.persona_id).toBeNull();
});
