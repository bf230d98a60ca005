/*
 * Fills a small store to the last character, lets a group of writes fail halfway and checks that
 * the old values return without a single removal.
 */
import { expect, it } from "vitest";
import { memoryStore } from "./memory-store";
import { allOrNothing } from "./storage";

it("undoes work that failed on a full device, and no other tab finds a value missing in the meantime", () => {
  const before = { long: "A whole story", short: "x", other: "stays" };
  const device = memoryStore(before, Object.entries(before).flat().join("").length);
  const removed: string[] = [];
  const watched = { ...device, remove: (key: string) => removed.push(key) > 0 && device.remove(key) };
  // Shortening the first value makes room for the second, but not for a third. The way back needs
  // the reverse order: "short" has to shrink by 11 before "long" can grow by 12.
  const work = () =>
    device.write("long", "-") && device.write("short", "A longer one") && device.write("new", "No room");
  expect(allOrNothing(watched, (key) => key !== "other", work)).toBe(false);
  expect(device.all()).toEqual(before);
  expect(removed).toEqual([]);
});
