/*
 * Drives the mounted message screens through their real buttons, with an api that has only the
 * four methods this path needs. The result of `createGroup` stays open until the test rejects it,
 * which leaves time for a second press.
 */
import { afterEach, expect, test, vi } from "vitest";
import type { RerozoraMessagingApi } from "../../social/transport/messaging-api";
import { rerozoraRpUiAdapter } from "../adapter";
import { mountSocialMessages } from "./mount";

afterEach(() => document.body.replaceChildren());

/**
 * Icon buttons have no text and are found by their title: "Create a group" is the icon in the
 * inbox, "Create group" the button of the form.
 */
const press = (name: string) =>
  [...document.querySelectorAll("button")]
    .find(({ textContent, title }) => textContent === name || title === name)
    ?.click();

test("a double press makes only one group, and a failed attempt can be repeated", async () => {
  let refuse = (_: Error) => {};
  const createGroup = vi.fn(() => new Promise<string>((_, fail) => (refuse = fail)));
  const api = { me: async () => "a", inbox: async () => [], watchInbox: () => () => {}, createGroup };
  const onError = vi.fn();
  await mountSocialMessages({
    root: document.body,
    api: api as unknown as RerozoraMessagingApi,
    rpUi: rerozoraRpUiAdapter,
    onProfile() {},
    onError,
  });
  await expect.poll(() => document.querySelector("h2")?.textContent).toBe("Messages");
  press("Create a group");
  await expect.poll(() => document.querySelector("h2")?.textContent).toBe("New group");
  press("Create group");
  press("Create group");
  await expect.poll(() => createGroup.mock.calls.length).toBeGreaterThan(0);
  refuse(new Error("Not now."));
  // `control` ends its busy state before the failure reaches `onError`, so after this line the
  // button accepts a press again.
  await expect.poll(() => onError.mock.calls.length).toBe(1);
  expect(createGroup).toHaveBeenCalledOnce();
  press("Create group");
  await expect.poll(() => createGroup.mock.calls.length).toBe(2);
});
