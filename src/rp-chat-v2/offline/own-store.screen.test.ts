/*
 * Plays the other page by writing its claim straight into `localStorage`, which sends no storage
 * event to the window that wrote it.
 */
import { expect, test, vi } from "vitest";
import { ownStore } from "./own-store";

test("a reply that the device had no room for is kept, though another page has opened the story unheard", () => {
  const taken = vi.fn();
  const store = ownStore("story:", taken);
  const full = vi.spyOn(Storage.prototype, "setItem").mockImplementation(() => {
    throw new DOMException("full", "QuotaExceededError");
  });
  expect(store.write("story:turns", "one")).toBe(false);
  full.mockRestore();

  // The refused write has set `isFull`, so the next write claims the place again as `full:` and
  // goes through.
  localStorage.setItem("story:open-page", "open:another");
  expect(store.write("story:turns", "one, two")).toBe(true);
  expect(localStorage.getItem("story:turns")).toBe("one, two");

  // Now nothing would be lost.
  localStorage.setItem("story:open-page", "open:another");
  window.dispatchEvent(new StorageEvent("storage"));
  expect(taken).toHaveBeenCalledOnce();
  // The answer is true although the text is dropped.
  expect(store.write("story:turns", "three")).toBe(true);
  expect(localStorage.getItem("story:turns")).toBe("one, two");
});
