import { afterEach, expect, it } from "vitest";
import { mountSceneManager, type SceneSaveRequest } from "./scene-manager";

afterEach(() => document.body.replaceChildren());

it("on a page of its own, it has one text for the story's date and time", async () => {
  const element = document.body.appendChild(document.createElement("div"));
  const asked: SceneSaveRequest[] = [];
  const module = mountSceneManager(element, { onSaveManualPatch: (request) => asked.push(request) > 0 });
  const { storyTime } = module.getState();
  for (const way of ["[data-act=time]", "[data-act=field][data-name=storyTime]"]) {
    element.querySelector<HTMLElement>(way)?.click();
    const field = element.querySelector<HTMLInputElement>("dialog [name=storyTime]") as HTMLInputElement;
    expect([field.value, element.querySelector("dialog [name=storyDate]")]).toEqual([storyTime, null]);
    element.querySelector<HTMLFormElement>("dialog form")?.requestSubmit();
    await expect.poll(() => element.querySelector("dialog")).toBeNull();
  }
  const changes = { storyTime, clockAccuracy: "exact" };
  expect(asked.map(({ changes, locks }) => ({ changes, locks }))).toEqual([
    { changes, locks: {} },
    { changes, locks: { storyTime: false } },
  ]);
});
