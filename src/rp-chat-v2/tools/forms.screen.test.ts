import { expect, test } from "vitest";
import { openedApp } from "../app/app-double";

const shown = (form: HTMLFormElement) => Object.fromEntries(new FormData(form));

/** Each field gets an answer that no other has. */
function answerAll(form: HTMLFormElement): void {
  for (const [at, field] of [...form.elements].entries()) {
    if (field instanceof HTMLSelectElement) field.selectedIndex = field.selectedIndex === 0 ? 1 : 0;
    else if (field instanceof HTMLTextAreaElement) field.value = `Words ${at}`;
    else if (!(field instanceof HTMLInputElement)) continue;
    else if (field.type === "radio" || field.type === "checkbox") field.checked = true;
    else field.value = field.type === "number" ? `0.${at + 3}` : `Words ${at}`;
    field.dispatchEvent(new Event("input", { bubbles: true }));
  }
}

test.each([
  ["scene", "scene"],
  ["persona/", "persona/"],
  ["pov", "pov"],
  ["ai", "ai"],
  ["advanced", "advanced"],
  ["timeline/new", "timeline/edit:"],
])("each field of the form at %s is saved as itself", async (route, back) => {
  const { app, root, calls, find } = await openedApp();
  app.navigate(route);
  answerAll(find("form"));
  const typed = shown(find("form"));
  find<HTMLFormElement>("form").requestSubmit();
  await expect.poll(() => calls.filter((call) => /^(save_state|update_rp)/.test(call))).not.toEqual([]);
  await expect.poll(() => app.model.data.formDrafts).toEqual({});
  await app.model.refresh();
  const edit = root.querySelector<HTMLElement>(`[data-route^="${back}"]`)?.dataset.route;
  app.navigate("group/story");
  app.navigate(edit ?? back);
  expect(shown(find("form"))).toEqual(typed);
});

test.each([
  ["Set a date", "day", "2026-05-04"],
  ["Custom calendar", "custom", "14 Moonfall"],
])("the story's date is kept by each calendar: %s", async (mode, name, date) => {
  const { app, calls, find } = await openedApp();
  app.navigate("date");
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
