import { expect, test } from "vitest";
import { newEvent, writtenEvent } from "./timeline-events";

test("an event keeps all that its form doesn't show or the member left alone", () => {
  const stored = { ...newEvent("e"), title: "Arrival", text: "Late.", source: "automatic" as const, sceneId: "s" };
  expect(writtenEvent(stored, { title: " Departure ", text: "Late.", date: "", important: "" })).toEqual({
    ...stored,
    title: "Departure",
  });
  expect(writtenEvent({ ...stored, important: true }, { important: "" }).important).toBe(false);
});
