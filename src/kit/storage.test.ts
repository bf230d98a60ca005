import { expect, it } from "vitest";
import { memoryStore } from "./memory-store";
import { allOrNothing } from "./storage";

it("undoes work that failed on a full device, where the old values need the room of the new ones", () => {
  const before = { long: "A whole story", short: "x", other: "stays" };
  const device = memoryStore(before, Object.entries(before).flat().join("").length);
  const work = () =>
    device.write("long", "-") && device.write("short", "A longer one") && device.write("new", "No room");
  expect(allOrNothing(device, (key) => key !== "other", work)).toBe(false);
  expect(device.all()).toEqual(before);
});
