/*
 * Checks how `writtenEvent` lays a form over a stored event: what stays, what changes the source,
 * and when title and text move together.
 */
import { expect, test } from "vitest";
import { newEvent } from "../model/timeline";
import { writtenEvent } from "./timeline-events";

test("editing an event keeps all other fields, and makes it the member's own once a text has changed", () => {
  const stored = { ...newEvent("e"), title: "Arrival", text: "Late.", source: "automatic" as const, sceneId: "s" };
  const form = { title: "Arrival", text: "Late.", date: "", important: "" };
  expect(writtenEvent(stored, form)).toEqual(stored);
  // The title is trimmed before it is compared and stored, and this one changed text is enough to
  // turn the source to "manual".
  expect(writtenEvent(stored, { ...form, title: " Departure " })).toEqual({
    ...stored,
    title: "Departure",
    source: "manual",
  });
  // Removing the mark alone isn't a change of text, so the source remains "automatic".
  expect(writtenEvent({ ...stored, important: true }, { important: "" })).toEqual({ ...stored, important: false });
});

test("the event of a scene has one text as title and description, until one of them is changed alone", () => {
  const stored = { ...newEvent("e"), title: "The lens breaks.", text: "The lens breaks.", sceneEvent: true };
  const renamed = writtenEvent(stored, { title: "The lens shatters.", text: stored.text });
  expect(renamed.text).toBe("The lens shatters.");
  // Title and text are still equal here, but a changed text isn't copied to the title.
  expect(writtenEvent(renamed, { text: "Glass everywhere." })).toMatchObject({ title: "The lens shatters." });
});
