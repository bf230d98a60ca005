/*
 * Checks that `editedEvent` changes no more of a stored event than the form really alters, and
 * that a scene's single sentence stays the same in both of its fields.
 */
import { expect, test } from "vitest";
import { newEvent } from "../model/timeline";
import { editedEvent } from "./timeline-records";

test("editing an event keeps all other fields, and makes it the member's own once a text has changed", () => {
  const stored = { ...newEvent("e"), title: "Arrival", text: "Late.", source: "automatic" as const, sceneId: "s" };
  const form = { title: "Arrival", text: "Late.", date: "", important: "" };
  // An empty `important` on an event without the mark counts as unchanged, as do equal texts, so
  // the source stays "automatic".
  expect(editedEvent(stored, form)).toEqual(stored);
  expect(editedEvent(stored, { ...form, title: " Departure " })).toEqual({
    ...stored,
    title: "Departure",
    source: "manual",
  });
  // Fields missing from the form are left alone, and the mark by itself doesn't touch the source.
  expect(editedEvent({ ...stored, important: true }, { important: "" })).toEqual({ ...stored, important: false });
});

test("the event of a scene has one text as title and description, until one of them is changed alone", () => {
  const stored = { ...newEvent("e"), title: "The lens breaks.", text: "The lens breaks.", sceneEvent: true };
  // The form repeats the old text, which counts as unchanged, so the new title is copied over it.
  const renamed = editedEvent(stored, { title: "The lens shatters.", text: stored.text });
  expect(renamed.text).toBe("The lens shatters.");
  expect(editedEvent(renamed, { text: "Glass everywhere." })).toMatchObject({ title: "The lens shatters." });
});
