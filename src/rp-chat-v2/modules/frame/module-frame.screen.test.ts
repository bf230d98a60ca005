/*
 * Drives a module frame in a real browser and checks what becomes of typed text, saves and notices
 * when redraws, refusals or closing come in between. Most tests share a helper that mounts one
 * editable record and passes each save to a function of the test, so the test decides whether and
 * when the answer comes. Changing the record and drawing again plays the part of a save made
 * elsewhere. Results that depend on an answer are polled, because a press can return before the
 * asynchronous submit has finished.
 */
import { afterEach, expect, it } from "vitest";
import { userEvent } from "vitest/browser";
import { html } from "../../../kit/html";
import type { FieldValues, SeenValues } from "./field-values";
import type { ModuleDialog } from "./module-dialog";
import { type ModuleFrame, moduleFrame } from "./module-frame";
import { STILL_RUNNING } from "./notice";

interface Note {
  title: string;
  people: string[];
}

/** A module with one record and an editor for it. */
function mounted(save: (typed: FieldValues, seen: SeenValues | null) => unknown = () => true) {
  const element = document.body.appendChild(document.createElement("div"));
  // Tests change this object directly. The screen and the editor's body read it at each drawing,
  // so a change shows only after `frame.draw()` or when the editor opens again.
  const note: Note = { title: "Lamp", people: ["a"] };
  const editor: ModuleDialog = {
    key: "edit:1",
    title: "Edit note",
    body: () => html`<input name="title" aria-label="Title" value="${note.title}">
      ${["a", "b"].map(
        (id) =>
          html`<label><input type="checkbox" name="people" value="${id}" ${note.people.includes(id) ? "checked" : ""}>${id}</label>`,
      )}`,
    actions: () => html`<button type="submit">Save</button>`,
    // `frame` is declared further down. That works because this runs only on a submit, when the
    // constant has long been set.
    submit: (typed, _values, seen) =>
      frame.runFromDialog(
        editor,
        async () => {
          // Only an exact `false` is a refusal; its error's message becomes the text in the
          // dialog. An accepted save doesn't write to `note`.
          if ((await save(typed, seen)) === false) throw new Error("Refused.");
          return "Saved.";
        },
        (failure) => (failure as Error).message,
      ),
  };
  const frame: ModuleFrame = moduleFrame(element, {
    prefix: "swb",
    screen: () => html`<h2>${note.title}</h2><button type="button" data-act="edit">Edit</button>`,
    pressed: (control) => control.dataset.act === "edit" && frame.open(editor),
  });
  frame.draw();
  const find = (selector: string) => element.querySelector<HTMLInputElement>(selector);
  return { element, frame, note, find, press: async (selector: string) => userEvent.click(find(selector) as Element) };
}

// A dialog that is left open would cover that of the next test.
afterEach(() => document.body.replaceChildren());

it("typed text survives redraws, a refusal and Escape; unchanged fields follow their record", async () => {
  const sent: [FieldValues, unknown][] = [];
  let answer: unknown = false;
  const { element, frame, note, find, press } = mounted((typed, seen) => {
    // Records the title as the member saw it before typing, or undefined if `seen` is null.
    sent.push([typed, seen?.values.title]);
    return answer;
  });
  await press("[data-act=edit]");
  await userEvent.fill(find("[name=title]") as Element, "Lamp keeper");
  // The title was already typed over, so it must keep "Lamp keeper". The checkboxes are untouched,
  // so they must move from "a" to "b".
  note.title = "Lantern";
  note.people = ["b"];
  frame.draw();
  await press("[type=submit]");
  await expect.poll(() => find("[role=alert]")?.textContent).toBe("Refused.");
  expect([find("[name=title]")?.value, find("[value=b]")?.checked]).toEqual(["Lamp keeper", true]);

  await userEvent.keyboard("{Escape}");
  await expect.poll(() => find("dialog")).toBeNull();
  await press("[data-act=edit]");
  expect(find("[name=title]")?.value).toBe("Lamp keeper");
  // The selector asks for `[open]` because the saved version unfolds by itself only if it arrived
  // during the typing, and that has to be remembered after closing.
  expect(find(".saved-words[open]")?.textContent).toContain("Lantern");
  await press("[data-discard]");
  expect([find("[name=title]")?.value, find("[data-discard]")]).toEqual(["Lantern", null]);
  // This time the change is drawn before the typing starts. The member has seen "Lampion", so
  // `seen` must be null.
  note.title = "Lampion";
  frame.draw();
  await userEvent.fill(find("[name=title]") as Element, "Lamp keeper");
  answer = true;
  await press("[type=submit]");
  await expect.poll(() => find("dialog")).toBeNull();
  // Only before the first save had something else been saved in the meantime.
  expect(sent).toEqual([
    [{ title: ["Lamp keeper"] }, ["Lamp"]],
    [{ title: ["Lamp keeper"] }, undefined],
  ]);
  await press("[data-act=edit]");
  // The record still says "Lampion" because the save left it alone. A draft that outlived its save
  // would bring back "Lamp keeper".
  expect(find("[name=title]")?.value).toBe("Lampion");

  frame.destroy();
  expect([element.childElementCount, element.className]).toEqual([0, ""]);
});

it("an answer only closes the dialog that asked for it, and a second request has to wait", async () => {
  let finish: (answer: boolean) => void = () => {};
  // The save stays pending until the test calls `finish`, which is assigned once the save has
  // begun.
  const { frame, find, press } = mounted(() => new Promise<boolean>((answer) => (finish = answer)));
  await press("[data-act=edit]");
  await press("[type=submit]");
  await press("[type=submit]");
  await expect.poll(() => find("[role=status]")?.textContent).toBe(STILL_RUNNING);
  // The dialog closes with the answer, so text that is typed before that would be lost.
  find("[name=title]")?.focus();
  await userEvent.keyboard(" keeper");
  await press("[value=b]");
  expect([find("[name=title]")?.value, find("[value=b]")?.checked]).toEqual(["Lamp", false]);
  await userEvent.keyboard("{Escape}");
  const other: ModuleDialog = {
    key: "edit:2",
    title: "Another",
    body: () => html`<input name="title" value="">`,
    actions: () => html`<button type="submit">Save</button>`,
    submit: () => frame.runFromDialog(other, async () => "Saved.", String),
  };
  frame.open(other);
  await press("[type=submit]");
  finish(true);
  await expect.poll(() => frame.isBusy).toBe(false);
  // The first save's answer must not put its "Saved." over the notice that belongs to the second
  // press.
  expect([frame.dialog, find("[role=status]")?.textContent]).toEqual([other, STILL_RUNNING]);
  await press("[type=submit]");
  await expect.poll(() => find("[role=status]")?.textContent).toBe("Saved.");
});

it("an editor that is opened again during its save takes no text until the answer is there", async () => {
  let finish: (answer: boolean) => void = () => {};
  const { frame, find, press } = mounted(() => new Promise<boolean>((answer) => (finish = answer)));
  await press("[data-act=edit]");
  await userEvent.fill(find("[name=title]") as Element, "Lantern");
  await press("[type=submit]");
  frame.close();
  await press("[data-act=edit]");
  find("[name=title]")?.focus();
  await userEvent.keyboard(" room");
  // The record still says "Lamp", so "Lantern" comes from the kept draft, and " room" was not
  // accepted.
  expect(find("[name=title]")?.value).toBe("Lantern");
  finish(false);
  await expect.poll(() => find("[role=alert]")?.textContent).toBe("Refused.");
  await userEvent.keyboard("{End} room");
  expect(find("[name=title]")?.value).toBe("Lantern room");
});

it("a module inside a dialog of its host still handles its own fields and forms", async () => {
  const dialog = document.body.appendChild(document.createElement("dialog"));
  const received: string[] = [];
  const frame = moduleFrame(dialog, {
    prefix: "swb",
    screen: () => html`<form><input name="query"></form>`,
    pressed() {},
    changed: ({ value }) => received.push(value),
    submitted: () => received.push("sent"),
  });
  frame.draw();
  dialog.show();
  await userEvent.type(dialog.querySelector("input") as Element, "a{Enter}");
  // The letter is reported once as it is typed and again when Enter commits the field, before the
  // form is sent.
  expect(received).toEqual(["a", "a", "sent"]);
});
