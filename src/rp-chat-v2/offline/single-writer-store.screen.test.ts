/*
 * Follows one page through a full device: its refused write lets it take the story back from
 * another page, and once a write succeeds it gives way.
 */
import { expect, test, vi } from "vitest";
import { singleWriterStore } from "./single-writer-store";

const PLACE = "rerozora-chat-preview:standalone:main:";

test("a reply that the device had no room for is kept, even if another page has opened the story since", () => {
  const taken = vi.fn();
  const store = singleWriterStore(PLACE, taken);
  // Refuses every write until mockRestore, so the store remembers that the page holds text the
  // device lacks.
  const full = vi.spyOn(Storage.prototype, "setItem").mockImplementation(() => {
    throw new DOMException("full", "QuotaExceededError");
  });
  expect(store.write(`${PLACE}turns`, "one")).toBe(false);
  full.mockRestore();

  localStorage.setItem(`${PLACE}open-page`, "open:another");
  expect(store.write(`${PLACE}turns`, "one, two")).toBe(true);
  expect(localStorage.getItem(`${PLACE}turns`)).toBe("one, two");

  // Everything is on the device now, so the other page may take the story.
  localStorage.setItem(`${PLACE}open-page`, "open:another");
  window.dispatchEvent(new StorageEvent("storage"));
  expect(taken).toHaveBeenCalledOnce();
  // True here means ignored, not written, as the next line shows.
  expect(store.write(`${PLACE}turns`, "three")).toBe(true);
  expect(localStorage.getItem(`${PLACE}turns`)).toBe("one, two");
});
