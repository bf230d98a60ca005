/*
 * Runs the mounted memories screen in a real browser and uses it as a member would, by pressing
 * buttons and typing. Each test mounts its own element with callbacks that accept everything
 * unless the test replaces them. Several tests change the data while a dialog is open, because the
 * text in the dialog and the memory it belongs to must survive that. Results that depend on a
 * callback's answer are polled, since they arrive later.
 */
import { expect, it, test } from "vitest";
import { userEvent } from "vitest/browser";
import { mountMemories } from "./memories";
import type { MemoriesOptions } from "./options";

/**
 * One person for each special case: the Persona, a name with markup characters, and somebody who
 * has left the story.
 */
const PEOPLE = [
  { id: "p", name: "Robin", isPersona: true },
  { id: "m", name: "Mara <b>" },
  { id: "t", name: "Tobias", hasLeft: true },
];
/**
 * The later values win, so a test names only what matters to it.
 */
const memory = (id: string, others = {}) => ({
  ...{ id, title: `Memory ${id}`, summary: "What happened.", whoRemembers: ["p"], updatedAt: "2025-01-01" },
  ...others,
});

/**
 * A test's own options come last and replace the accepting callbacks.
 */
function mounted(options: Partial<MemoriesOptions> = {}) {
  const element = document.body.appendChild(document.createElement("div"));
  const module = mountMemories(element, {
    people: PEOPLE,
    onSaveMemory: () => true,
    onDeleteMemory: () => true,
    onAutofill: () => ({}),
    onOpenLink: () => {},
    onBack: () => {},
    ...options,
  });
  // Throws if nothing matches, so a missing element fails with its selector instead of an error
  // about null.
  const find = <Kind extends HTMLElement = HTMLElement>(selector: string): Kind => {
    const found = element.querySelector<Kind>(selector);
    if (!found) throw new Error(`Nothing is ${selector}.`);
    return found;
  };
  return {
    element,
    module,
    find,
    press: (selector: string) => find(selector).click(),
    titles: () => Array.from(element.querySelectorAll(".smm-card h3"), ({ textContent }) => textContent),
    said: () => find("#smm-toast").textContent,
  };
}

it("needs an element and all required callbacks", () => {
  // The casts let the test pass values that the types forbid.
  const mount = (element: unknown, options: unknown = {}) =>
    mountMemories(element as HTMLElement, options as MemoriesOptions);
  // The element is checked before the options, which are empty here as well.
  expect(() => mount({})).toThrow(new TypeError("Mount target must be an HTMLElement"));
  expect(() => mount(document.createElement("p"), { onSaveMemory() {}, onBack() {} })).toThrow(
    new TypeError("Required callback: onDeleteMemory"),
  );
});

// Covers an answer that arrives while the member is typing: untouched fields take over the new
// values, and the typed title stays.
test("a slow autofill keeps the text in an open editor, and delays no save", async () => {
  // Is replaced by the resolver of the autofill's promise, so the test decides when the answer
  // comes.
  let fill: (answer: unknown) => void = () => {};
  const saved: unknown[] = [];
  const { module, find, press, titles } = mounted({
    memories: [memory("a", { whoRemembers: ["t"], date: "The third winter" })],
    onAutofill: () => new Promise((answer) => (fill = answer)),
    // Push returns the new length, here 2, so the comparison both records the call and accepts the
    // save.
    onSaveMemory: (each, change) => saved.push(each, change) > 0,
  });
  press("[data-action=autofill]");
  press("[data-action=confirmAutofill]");
  press("[data-action=edit]");
  const title = find<HTMLInputElement>("dialog [name=title]");
  await userEvent.fill(title, "The lamp");
  // Enter must not save. If it did, the list of saved calls at the end would hold more than one
  // save.
  await userEvent.keyboard("{Enter}");
  fill({ memories: [memory("a", { whoRemembers: ["t"], date: "The third winter", summary: "Filled." }), memory("b")] });
  await expect.poll(titles).toEqual(["Memory a", "Memory b"]);
  // The input must still be the same element in the document. A newly drawn one would have lost
  // the member's cursor.
  expect([title.isConnected, title.value]).toEqual([true, "The lamp"]);
  expect(find<HTMLTextAreaElement>("dialog [name=summary]").value).toBe("Filled.");

  press("[data-action=save]");
  await expect.poll(titles).toContain("The lamp");
  // The person who has left, the date in words and the empty picture come back unchanged, although
  // the form can't show the last two as they are.
  expect(saved).toMatchObject([
    { id: "a", title: "The lamp", summary: "Filled.", whoRemembers: ["t"], date: "The third winter", image: "" },
    { mode: "edit" },
  ]);
  module.destroy();
});

test("an editor still saves its text if its memory has got another id or was deleted", async () => {
  const saved: unknown[] = [];
  const { module, find, press } = mounted({
    memories: [memory("draft")],
    onSaveMemory: (each) => saved.push(each) > 0,
  });
  press("[data-action=edit]");
  const save = async (summary: string) => {
    await userEvent.fill(find("dialog [name=summary]"), summary);
    press("[data-action=save]");
  };
  // The memory returns under another id but with the same title, as if the host had replaced a
  // draft.
  module.updateData({ memories: [memory("stored", { title: "Memory draft" })] });
  await save("More.");
  await expect.poll(() => saved).toMatchObject([{ id: "stored", title: "Memory draft", summary: "More." }]);
  press("[data-action=edit]");
  // Now the memory is gone altogether, and the editor has to work from what it last knew.
  module.updateData({ memories: [] });
  await save("Most.");
  await expect.poll(() => saved[1]).toMatchObject({ title: "Memory draft", whoRemembers: ["p"], summary: "Most." });
  module.destroy();
});

test("a memory that gets another id during the question is deleted, and its double stays", async () => {
  const deleted: unknown[] = [];
  const { module, press, titles } = mounted({
    memories: [memory("draft"), memory("double", { title: "Memory draft" })],
    onDeleteMemory: ({ id }) => deleted.push(id) > 0,
  });
  press("[data-action=delete]");
  // The double comes first and has the same title. It was already listed before the question, so
  // only "stored" can be the former draft.
  module.updateData({ memories: ["double", "stored"].map((id) => memory(id, { title: "Memory draft" })) });
  press("[data-action=confirmdelete]");
  await expect.poll(titles).toHaveLength(1);
  expect(deleted).toEqual(["stored"]);
  module.destroy();
});

test("a missing field gets the focus, and is marked until it is filled in", async () => {
  const { module, find, press } = mounted();
  press("[data-action=add]");
  await userEvent.fill(find("dialog [name=title]"), "The lamp");
  press("[data-action=save]");
  await expect.poll(() => find("[role=alert]").textContent).toBe("Describe the memory.");
  const field = find("dialog [name=summary]");
  // Focus and mark must both be on the summary, the first field still missing after the title was
  // filled in.
  expect([document.activeElement, field.ariaInvalid]).toEqual([field, "true"]);
  await userEvent.keyboard("It went out.");
  expect(field.ariaInvalid).toBeNull();
  module.destroy();
});

test("a private memory is hidden until it is revealed, and again after it was saved", async () => {
  const { element, find, press, titles, said } = mounted({
    memories: [memory("a", { isPrivate: true, perspectives: { m: "I knew." } })],
  });
  const search = (words: string) => userEvent.fill(find("#smm-search"), words);
  // The title would match, but a hit would give away what the hidden memory is called.
  await search("memory a");
  expect(titles()).toEqual([]);
  await search("");
  expect(titles()).toEqual(["Private memory"]);
  press("[data-action=reveal]");
  expect(said()).toContain("Revealed to you only.");
  press("[data-action=inspect]");
  // The name appears with its "<b>" as text, which shows that it was escaped.
  expect(find("dialog blockquote").textContent).toBe("Mara <b>I knew.");
  press("dialog [data-action=edit]");
  // Saving without any change is enough to hide the memory again.
  press("[data-action=save]");
  await expect.poll(titles).toEqual(["Private memory"]);
  element.remove();
});

test("400 memories are shown in pages, and an update of the story stays on the current page", () => {
  const memories = Array.from({ length: 400 }, (_, at) => memory(String(at)));
  const { element, module, find, press } = mounted({ memories });
  const pages = () =>
    Array.from(element.querySelectorAll("[data-key^=page-]"), ({ textContent }) => Number(textContent));
  press("[aria-label='Next page']");
  // The row of page numbers shows seven at a time and moves so that the current page is in the
  // middle where possible: page 7 gives 4 to 10.
  expect(pages()).toEqual([1, 2, 3, 4, 5, 6, 7]);
  press("[data-key=page-7]");
  expect(pages()).toEqual([4, 5, 6, 7, 8, 9, 10]);
  press("[data-key=page-4]");
  // Taking away one memory leaves 399, and page 4 at five a page still shows numbers 16 to 20. The
  // null engine makes the panel count the list itself.
  module.updateData({ memories: memories.slice(1), engine: null });
  expect(find(".smm-summary").textContent).toBe("Showing 16–20 of 399 memories");
  press("[data-value=engine]");
  expect(find(".smm-figures").textContent).toMatch(/Stored story memories\s*399/);
  module.destroy();
});
