/*
 * Checks the unread number on the header's bell against a fake backend whose answers each test
 * decides. `bell` finds its control in the drawn header, asks the backend once the page is set up,
 * and asks again when the page is seen or the session changes. The tests therefore wait for calls
 * and for text rather than for a return value.
 */
import { afterEach, beforeEach, describe, expect, test, vi } from "vitest";
import type { Backend } from "../../backend/client";
import { announceNow } from "../../kit/events";
import { draw } from "../../kit/html";
import { bell } from "./bell";
import { headerMarkup } from "./markup";

afterEach(() => {
  window.RerozoraBackend = undefined;
});

describe("the number on the page's bell", () => {
  // `user` reads this variable on every call, so a test can sign the member out while a request is
  // under way.
  let member: object | null = { id: "m" };
  const list = vi.fn();

  beforeEach(() => {
    member = { id: "m" };
    window.RerozoraBackend = { ready: Promise.resolve(null), user: () => member, edge: list } as unknown as Backend;
    draw(document.body, headerMarkup("./", "assets/logo.png"));
  });
  const control = () => document.querySelector('[data-action="notifications"]');

  // The badge stops at "9+" while the label has the full 12. A row with a `read_at` counts as read
  // even if `read` is false, and an answer that isn't a list counts as 0.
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
    bell();
    // The last row expects an empty badge, which is also the state before any request, so the call
    // is awaited first.
    await expect.poll(() => list.mock.calls.length).toBeGreaterThan(0);
    await expect.poll(() => control()?.textContent).toBe(shown);
    expect(control()?.getAttribute("aria-label")).toBe(name);
  });

  test("stays when the page is seen again without a connection", async () => {
    list.mockReset().mockResolvedValueOnce([{}]).mockRejectedValue(new TypeError("Failed to fetch"));
    bell();
    await expect.poll(() => control()?.textContent).toBe("1");
    document.dispatchEvent(new Event("visibilitychange"));
    await expect.poll(() => list.mock.results.length).toBeGreaterThan(1);
    // The number is right before the failure too, so polling would pass too early. The pause lets
    // the rejection arrive.
    await new Promise((done) => setTimeout(done, 30));
    expect(control()?.textContent).toBe("1");
  });

  test("disappears when the member signs out, even while it is still loading", async () => {
    let answer = (_: unknown) => {};
    list.mockReset().mockReturnValue(
      new Promise((done) => {
        answer = done;
      }),
    );
    bell();
    await expect.poll(() => list.mock.calls.length).toBeGreaterThan(0);
    // Must come before the event, whose refresh asks `user()` again and then counts 0 without a
    // request.
    member = null;
    announceNow("rerozora:session");
    // The first request answers late with one unread row. A newer refresh has started since, so
    // its number is dropped.
    answer([{}]);
    await new Promise((done) => setTimeout(done, 30));
    expect(control()?.textContent).toBe("");
  });
});
