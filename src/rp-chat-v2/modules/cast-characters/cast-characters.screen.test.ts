/*
 * Drives the mounted cast screen in a real browser through its buttons and form fields, and reads
 * the results from the page and from `getState`. The tests centre on timing: a save, an update
 * from outside or a removal happens while a picture is being chosen or an editor is open. They
 * expect each change to reach the character it was started for, and typed text to survive a
 * failure.
 */
import { afterEach, expect, it, vi } from "vitest";
import { page, userEvent } from "vitest/browser";
import { draftsInMemory } from "../frame/field-values";
import type { CastMember } from "./cast";
import { mountCastCharacters } from "./cast-characters";
import type { CastOptions } from "./options";

/**
 * `find` queries the element anew on each call, so it also works after a redraw. `press` does
 * nothing when its selector matches nothing, so a wrong selector only shows in a later
 * expectation.
 */
function mounted(options: CastOptions = {}) {
  const element = document.body.appendChild(document.createElement("div"));
  const module = mountCastCharacters(element, options);
  const find = (selector: string) => element.querySelector<HTMLElement>(selector);
  const said = () => find(".module-notice")?.textContent;
  const press = (selector: string) => find(selector)?.click();
  return { element, module, find, said, press };
}

// The picture test replaces `click` on the prototype of all inputs, which would reach into later
// tests if it weren't restored.
afterEach(() => {
  vi.restoreAllMocks();
  document.body.replaceChildren();
});

it("works on a page of its own with sample people, and says what isn't connected", () => {
  const { element, module, said, press } = mounted();
  expect(module.getState()).toMatchObject({
    selected: "ines",
    counts: { total: 8, present: 3, offscreen: 4, unknown: 1 },
  });
  // None of these actions has a callback here, so each one must answer with a notice instead of
  // doing nothing.
  for (const [action, words] of [
    ["add", "No character was added."],
    ["studio", "Full Character Studio opens"],
    ["open-world-bible", "World Bible navigation"],
    ["module-nav", "Relationships is a separate REROZORA module."],
    ["shell-nav", "Home is part of the existing app navigation."],
  ]) {
    press(`[data-action="${action}"]`);
    expect(said()).toContain(words);
  }
  press("[data-dismiss]");
  expect(said()).toBe("");
  press('[data-presence="offscreen"]');
  expect(element.querySelectorAll(".scc-card")).toHaveLength(4);
  // Pressing the active presence again turns the filter off: 4 cards, then all 8.
  press('[data-presence="offscreen"]');
  expect(element.querySelectorAll(".scc-card")).toHaveLength(8);

  module.destroy();
  // An update after `destroy` must not draw anything into the element again.
  module.updateData({ characters: [] });
  expect([element.childElementCount, element.className]).toEqual([0, ""]);
  expect(() => mountCastCharacters(null as never)).toThrow("Mount element required");
});

it("a picture is saved for the character for whom it was chosen, even if another one is shown since", async () => {
  // Stands in for the file dialog: the input gets a file at once and reports the change, as if
  // someone had picked it.
  vi.spyOn(HTMLInputElement.prototype, "click").mockImplementation(function (this: HTMLInputElement) {
    const chosen = new DataTransfer();
    chosen.items.add(new File(["x"], "face.png", { type: "image/png" }));
    this.files = chosen.files;
    this.dispatchEvent(new Event("change"));
  });
  // Holds the resolver of the pending save, so that the test decides when the host answers.
  let finish: (answer: unknown) => void = () => {};
  const onSaveCharacter = vi.fn((_character: CastMember) => new Promise((answer) => (finish = answer)));
  // There is no `identityId`, so the id, here the same as the name, serves as identity.
  const characters = ["Ines", "Noor"].map((name) => ({ id: name, name }));
  const { module, press, find, said } = mounted({ characters, onSaveCharacter });
  press('[data-action="portrait"]');
  // Noor is shown before the save has been answered. The save must still go to Ines.
  press('[data-pick="Noor"]');
  await expect
    .poll(() => onSaveCharacter.mock.calls[0]?.[0])
    .toMatchObject({ id: "Ines", portrait: expect.stringMatching(/^data:image\/png/) });

  // Fields of the host's answer win over what was sent, so this address replaces the data URL.
  finish({ character: { portrait: "https://pictures.example/ines.png", revision: 1 } });
  await expect.poll(said).toContain("Character saved.");
  expect(module.getState().characters.map(({ portrait }) => portrait)).toEqual([
    "https://pictures.example/ines.png",
    "",
  ]);
  expect(find(".scc-head h2")?.textContent).toBe("Noor");
});

it("an editor says what is wrong with a picture, and only changes the character for whom it was opened", async () => {
  const { module, find, press } = mounted({ characters: [{ id: "a", name: "Ines", notes: "Old." }, { id: "b" }] });
  press('[data-action="edit"]');
  await userEvent.fill(find("[name=portrait]") as Element, "http://pictures.example/a.png");
  press("[type=submit]");
  const fault = () => find("[role=alert]")?.textContent;
  await expect.poll(fault).toBe("Use a valid HTTPS image URL or an existing asset path.");
  await userEvent.fill(find("[name=portrait]") as Element, "");
  await page.getByRole("textbox", { name: "Role (not scene presence)" }).fill("Keeper");
  // The update swaps the order and changes the notes while the editor is open. Only the role was
  // typed, so saving must keep "New." and find the character by identity, not by position.
  module.updateData({ characters: [{ id: "b" }, { id: "a", name: "Ines", notes: "New." }] });
  press("[type=submit]");
  await expect.poll(() => find("dialog")).toBeNull();
  expect(module.getState().characters).toMatchObject([
    { id: "b", role: "" },
    { role: "Keeper", notes: "New." },
  ]);
});

it("an editor keeps its text when another device has removed the character", async () => {
  const { module, find, press } = mounted({ characters: [{ id: "a", name: "Ines" }, { id: "b" }] });
  press('[data-action="edit"]');
  await userEvent.fill(find("[name=notes]") as Element, "A whole evening's words.");
  module.updateData({ characters: [{ id: "b" }] });
  press("[type=submit]");
  await expect.poll(() => find("[role=alert]")?.textContent).toBe("Character is no longer in this RP.");
  // The failed save leaves the dialog open, with the text still in its field.
  expect(find("[name=notes]")).toHaveProperty("value", "A whole evening's words.");
});

// Both characters have the id "cast-0", so the id alone can't tell whose draft it is.
it("unsaved text about a character without an id isn't shown for the one who has that position later", async () => {
  const drafts = draftsInMemory();
  // Each call mounts a new module, and all of them share `drafts`, as if the page had been opened
  // again.
  const notesOf = (name: string) => {
    const { module, find, press } = mounted({ drafts, characters: [{ id: "cast-0", name }] });
    press('[data-action="edit"]');
    return { module, notes: find("[name=notes]") as HTMLTextAreaElement };
  };
  const { module, notes } = notesOf("Ines");
  await userEvent.fill(notes, "Counts boats.");
  // The form was never submitted, so from here on the text exists only in `drafts`.
  module.destroy();
  expect(["Noor", "Ines"].map((name) => notesOf(name).notes.value)).toEqual(["", "Counts boats."]);
});
