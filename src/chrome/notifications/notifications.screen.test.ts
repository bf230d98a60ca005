/*
 * Checks the bell's number, the page of a single notification and the notification settings
 * against a real page and the browser's own storage. The backend is a small object whose `edge`
 * returns what a test chooses. Storage is emptied before each test, and the address, the mocks and
 * the backend are put back after it, since all of them outlive a test.
 */
import { afterEach, beforeEach, describe, expect, test, vi } from "vitest";
import type { Backend } from "../../backend/client";
import { announceNow } from "../../kit/events";
import { draw, html } from "../../kit/html";
import { notificationDetail } from "./detail-page";
import { notificationLinks } from "./notification-links";
import { notificationSettings } from "./settings-page";

const $ = (selector: string) => document.querySelector<HTMLElement>(selector);
const stored = (key: string) => JSON.parse(localStorage.getItem(key) ?? "null");
const before = location.href;

beforeEach(() => localStorage.clear());
afterEach(() => {
  history.replaceState(null, "", before);
  vi.restoreAllMocks();
  window.RerozoraBackend = undefined;
});

describe("the number on the page's bell", () => {
  let member: object | null = { id: "m" };
  const list = vi.fn();

  beforeEach(() => {
    member = { id: "m" };
    // `user` reads `member` at the time of the call, so a test signs the member out by setting the
    // variable.
    window.RerozoraBackend = { ready: Promise.resolve(null), user: () => member, edge: list } as unknown as Backend;
    draw(document.body, html`<button id="rp-notifications"><i></i></button>`);
  });
  const bell = () => $("#rp-notifications");

  test.each([
    ["a plain list", Array(12).fill({ read: false, read_at: null }), "9+", "Notifications, 12 unread"],
    [
      "a list in a record, partly read",
      { items: [{}, { read: false, read_at: "2027" }] },
      "1",
      "Notifications, 1 unread",
    ],
    ["anything else", "later", "", "Notifications"],
  ])("is read from %s", async (_, answer, shown, name) => {
    list.mockResolvedValue(answer);
    notificationLinks();
    await expect.poll(() => list.mock.calls.length).toBeGreaterThan(0);
    await expect.poll(() => bell()?.textContent).toBe(shown);
    expect(bell()?.getAttribute("aria-label")).toBe(name);
    expect(bell()?.querySelector("i")).toBeNull();
  });

  test("goes when the member signs out, also while it is being asked for", async () => {
    let answer = (_: unknown) => {};
    // The reset also forgets earlier calls, so the poll below waits for a request of this test.
    list.mockReset().mockReturnValue(
      new Promise((done) => {
        answer = done;
      }),
    );
    notificationLinks();
    await expect.poll(() => list.mock.calls.length).toBeGreaterThan(0);
    member = null;
    announceNow("rerozora:session");
    // The answer to the first request comes after the sign-out. Its one unread notification must
    // not be drawn.
    answer([{}]);
    // The bell is empty already, so a late number needs time to appear before the check means
    // anything.
    await new Promise((done) => setTimeout(done, 30));
    expect(bell()?.textContent).toBe("");
  });
});

describe("the device's own notifications", () => {
  function open(id: string): void {
    history.replaceState(null, "", `?id=${id}`);
    draw(document.body, html`<div id="notification-content"></div>`);
    notificationDetail();
  }

  test("opening one reads it and keeps them all", () => {
    open("1");
    expect($("h2")?.textContent).toBe("New message");
    expect(stored("rerozora-notifications").filter((each: { read: boolean }) => !each.read)).toHaveLength(5);
  });

  test.each(["0", "", "x", "99"])("there is none under %j", (id) => {
    open(id);
    expect($("#notification-content")?.textContent).toBe("Notification not found.");
    // Looking for an unknown id must not write the samples to storage.
    expect(stored("rerozora-notifications")).toBeNull();
  });

  test("samples don't return once all are deleted, and a refused deletion says so and stays", () => {
    // An empty list is not the same as no list: the samples appear just where nothing has been
    // stored yet.
    localStorage.setItem("rerozora-notifications", "[]");
    open("1");
    expect($("#notification-content")?.textContent).toBe("Notification not found.");
    localStorage.clear();
    open("2");
    // Storage starts to fail after the page has opened, so it is the deletion that meets the
    // error.
    vi.spyOn(Storage.prototype, "setItem").mockImplementation(() => {
      throw new Error("full");
    });
    $('[data-do="delete"]')?.click();
    expect($("#notification-status")?.textContent).toBe("Could not save on this device.");
  });
});

test("a switch keeps the whole record, what this version doesn't know included, or goes back", () => {
  localStorage.setItem("rerozora-notification-settings", '{"later":1,"sound":false}');
  draw(document.body, html`<div id="notification-content"></div>`);
  notificationSettings();
  const email = document.querySelector<HTMLInputElement>('[data-notification-setting="email"] input');
  email?.click();
  // `later` is unknown to the page and survives, `sound` keeps its stored value, and `push` is
  // filled in although the record lacked it.
  expect(stored("rerozora-notification-settings")).toMatchObject({ later: 1, sound: false, email: true, push: true });
  expect($("#notification-status")?.textContent).toBe("Preferences saved on this device.");
  vi.spyOn(Storage.prototype, "setItem").mockImplementation(() => {
    throw new Error("full");
  });
  email?.click();
  // The click itself unchecks the box. As saving fails, it has to be checked again to match what
  // is stored.
  expect(email?.checked).toBe(true);
  expect($("#notification-status")?.textContent).toBe("Could not save on this device.");
});
