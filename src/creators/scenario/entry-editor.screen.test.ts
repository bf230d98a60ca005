/*
 * Checks what the entry editor saves when the stored entry changes while its dialog is open.
 * `open` shows the dialog with `PLACE` as the entry it started from, while `now` returns what
 * another tab has stored since. The tests type into the real form and look at what `submit`
 * receives, or at the fault shown.
 */
import { afterEach, expect, it, vi } from "vitest";
import { type Entered, editEntry } from "./entry-editor";

const PLACE = { id: "1", name: "Pier", details: "Rotten.", residents: ["ana"] };
const people = { cast: ["ana", "bo"], sheet: () => undefined, hasSheet: () => true, label: String, nameOrId: String };

function open(now: () => typeof PLACE) {
  const submit = vi.fn((_: Entered) => null);
  const fields = [
    { name: "name", label: "Name *" },
    { name: "details", label: "Details", as: "area" as const },
    { name: "residents", label: "Residents", as: "boxes" as const },
  ];
  editEntry("1", { title: "Edit", save: "Save", fields, entry: PLACE, now, people, submit });
  const form = document.querySelector("dialog form") as HTMLFormElement;
  const write = (name: string, text: string) => {
    const field = form.querySelector(`[name="${name}"]`) as HTMLInputElement;
    field.value = text;
    field.dispatchEvent(new InputEvent("input", { bubbles: true }));
  };
  return {
    submit,
    write,
    save: () => form.requestSubmit(),
    fault: () => form.querySelector("#entry-fault")?.textContent,
  };
}

afterEach(() => {
  // Unsaved text outlives its dialog and would fill the next one with the same title and id.
  sessionStorage.clear();
  document.body.replaceChildren();
});

it("an entry edited in two tabs keeps the changes of both, unless both have changed the same text", () => {
  let now = PLACE;
  const first = open(() => now);
  first.write("name", "Old Pier");
  now = { ...PLACE, details: "Mended.", residents: ["ana", "bo"] };
  first.save();
  expect(first.submit).toHaveBeenCalledWith({ name: "Old Pier", details: "Mended.", residents: ["ana", "bo"] });

  document.body.replaceChildren();
  const second = open(() => now);
  now = { ...now, details: "Burnt." };
  // All three texts differ: "Rotten." at opening, "Gone." here and "Burnt." in the store. Saving
  // either one would lose the other.
  second.write("details", "Gone.");
  second.save();
  expect(second.submit).not.toHaveBeenCalled();
  expect(second.fault()).toContain("“Details” was changed in another tab");
});
