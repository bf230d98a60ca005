/*
 * Runs the two notification pages in a real document and compares what they show with what
 * `localStorage` holds afterwards. Each test fills or clears the storage, draws the empty
 * `#notification-content` that the pages look for, and then calls the page's function. Storage,
 * address and mocks are put back between tests, because all tests share one page.
 */
import { afterEach, beforeEach, describe, expect, test, vi } from "vitest";
import { draw, html } from "../../kit/html";
import { notificationDetail } from "./detail-page";
import { notificationSettings } from "./settings-page";

const $ = (selector: string) => document.querySelector<HTMLElement>(selector);
/**
 * A key that was never stored gives null here, which differs from a stored empty list.
 */
const stored = (key: string) => JSON.parse(localStorage.getItem(key) ?? "null");
const before = location.href;

beforeEach(() => localStorage.clear());
// Without the restore, a `setItem` that throws would stay in place for the tests that follow.
afterEach(() => {
  history.replaceState(null, "", before);
  vi.restoreAllMocks();
});

describe("the device's own notifications", () => {
  // The address must have its `id` before `notificationDetail` runs. `replaceState` changes it
  // without loading the page again.
  function open(id: string): void {
    history.replaceState(null, "", `?id=${id}`);
    draw(document.body, html`<div id="notification-content"></div>`);
    notificationDetail();
  }

  test("opening a notification marks it as read, and keeps the others", () => {
    open("1");
    expect($("h2")?.textContent).toBe("New message");
    // Two of the eight samples are read from the start, so six are unread, and opening one leaves
    // five.
    expect(stored("rerozora-notifications").filter((each: { read: boolean }) => !each.read)).toHaveLength(5);
  });

  test("a stored notification keeps the fields that this version doesn't know", () => {
    const rows = [
      { id: 4, title: "Hello", read: false, later: { at: 1 } },
      { id: 5, text: "Other" },
    ];
    localStorage.setItem("rerozora-notifications", JSON.stringify(rows));
    open("4");
    expect(stored("rerozora-notifications")).toEqual([{ ...rows[0], read: true }, rows[1]]);
  });

  test.each(["0", "", "x", "99"])("the id %j has no notification, and the page says so", (id) => {
    open(id);
    expect($("#notification-content")?.textContent).toContain("Notification not found.");
    // A failed lookup stores nothing, not even the samples.
    expect(stored("rerozora-notifications")).toBeNull();
  });

  test("samples don't return once all are deleted, and a deletion that isn't saved says so", () => {
    localStorage.setItem("rerozora-notifications", "[]");
    open("1");
    expect($("#notification-content")?.textContent).toContain("Notification not found.");
    localStorage.clear();
    open("2");
    // Mocked only after `open`, which itself stores the read mark, so that just the deletion
    // fails.
    vi.spyOn(Storage.prototype, "setItem").mockImplementation(() => {
      throw new Error("full");
    });
    $('[data-do="delete"]')?.click();
    expect($("#notification-status")?.textContent).toBe("Could not save on this device.");
  });
});

test("a switch keeps settings that this version doesn't know, and goes back if it can't be saved", () => {
  localStorage.setItem("rerozora-notification-settings", '{"later":1,"sound":false}');
  draw(document.body, html`<div id="notification-content"></div>`);
  notificationSettings();
  const email = document.querySelector<HTMLInputElement>('[data-notification-setting="email"] input');
  email?.click();
  expect(stored("rerozora-notification-settings")).toMatchObject({ later: 1, sound: false, email: true, push: true });
  expect($("#notification-status")?.textContent).toBe("Preferences saved on this device.");
  vi.spyOn(Storage.prototype, "setItem").mockImplementation(() => {
    throw new Error("full");
  });
  // The second click turns the switch off, the write throws, and the switch has to be on again.
  email?.click();
  expect(email?.checked).toBe(true);
  expect($("#notification-status")?.textContent).toBe("Could not save on this device.");
});
