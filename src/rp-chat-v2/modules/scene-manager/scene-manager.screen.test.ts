/*
 * Mounts the whole module in a real page and uses it as a member would, by clicking, typing and
 * submitting. It covers what the separate parts can't show: which inputs a dialog has outside a
 * story, what reaches the host, and that drafts outlive a change of scene.
 */
import { afterEach, expect, it } from "vitest";
import { mountSceneManager, type SceneSaveRequest } from "./scene-manager";

afterEach(() => document.body.replaceChildren());

it("on a page of its own, it has one text for the story's date and time", async () => {
  const element = document.body.appendChild(document.createElement("div"));
  const asked: SceneSaveRequest[] = [];
  // `push` returns the new length, so the host's answer is always `true`.
  const module = mountSceneManager(element, { onSaveManualPatch: (request) => asked.push(request) > 0 });
  const { storyTime } = module.getState();
  for (const way of ["[data-act=time]", "[data-act=field][data-name=storyTime]"]) {
    element.querySelector<HTMLElement>(way)?.click();
    const field = element.querySelector<HTMLInputElement>("dialog [name=storyTime]") as HTMLInputElement;
    expect([field.value, element.querySelector("dialog [name=storyDate]")]).toEqual([storyTime, null]);
    element.querySelector<HTMLFormElement>("dialog form")?.requestSubmit();
    // Saving is asynchronous, so the next dialog is only opened after this one has gone.
    await expect.poll(() => element.querySelector("dialog")).toBeNull();
  }
  // Both ways send the same changes, but only the field's dialog has a lock to send.
  const changes = { storyTime, clockAccuracy: "exact" };
  expect(asked.map(({ changes, locks }) => ({ changes, locks }))).toEqual([
    { changes, locks: {} },
    { changes, locks: { storyTime: false } },
  ]);
});

it("an unsaved text is still in its dialog after the story has moved on to the next scene", () => {
  const element = document.body.appendChild(document.createElement("div"));
  const module = mountSceneManager(element);
  const open = () => {
    element.querySelector<HTMLElement>("[data-act=event]")?.click();
    return element.querySelector<HTMLTextAreaElement>("dialog [name=text]") as HTMLTextAreaElement;
  };
  const field = open();
  field.value = "The lamp falls.";
  // Setting `value` from a script fires no event, so the typing has to be announced.
  field.dispatchEvent(new InputEvent("input", { bubbles: true }));
  element.querySelector<HTMLElement>("dialog [data-close]")?.click();
  module.setScene({ id: "next" });
  expect(open().value).toBe("The lamp falls.");
});
