/*
 * Checks with three kept personas which ones are offered for play, what a story stores of a
 * persona, and which form fields are filled from it.
 */
import { expect, test } from "vitest";
import { readPersona } from "../../device/personas";
import { fillsFor, othersToPlay, storyPersona } from "./personas-to-play";

/**
 * Two share the name Robin, one with a text id and one with a whole number, so only the id can
 * tell them apart.
 */
const kept = [
  readPersona({ id: "a", name: "Robin", description: "Brave.", role: "Courier", background: "Born at sea." }),
  readPersona({ id: 7, name: "Robin" }),
  readPersona({ id: "b", name: "Wren" }),
];
const others = (id: string, name: string) => othersToPlay({ id, name }, kept).map((each) => each.id);

test("the persona that is played isn't offered again, whatever its name in the story", () => {
  // The id of the last story matches nobody, so the name decides and both Robins drop out.
  expect([others("a", "The courier"), others("saved-persona-7", "Robin"), others("", "Robin")]).toEqual([
    [7, "b"],
    ["a", "b"],
    ["b"],
  ]);
});

test("a persona begins with what the member wrote about it, and returns with what the story knows of it", () => {
  const [robin, copy] = kept;
  if (!robin || !copy) throw new Error("Two are kept.");
  expect(storyPersona(robin, undefined)).toEqual({
    id: "a",
    name: "Robin",
    role: "Courier",
    shortDescription: "Brave.",
    background: "Born at sea.",
  });
  expect(storyPersona(copy, { notes: "Limps." })).toEqual({ id: "saved-persona-7", name: "Robin", notes: "Limps." });
});

test("only empty fields are filled, and a missing description is made from name and role", () => {
  const robin = { id: "a", name: "Robin", role: "Courier", notes: "Limps." };
  // The blank role counts as empty, while the name Rob was typed and stays.
  expect(fillsFor(robin, { name: "Rob", role: " ", notes: "", shortDescription: "" })).toEqual({
    role: "Courier",
    notes: "Limps.",
    shortDescription: "Robin — Courier.",
  });
});
