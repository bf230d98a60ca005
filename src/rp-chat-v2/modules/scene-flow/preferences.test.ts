/*
 * Pins down how preferences are cleaned, changed, compared and put into words. The cases sit
 * mostly at the edges: wrong capitals, numbers out of range, inherited property names and the
 * limits between two words.
 */
import { expect, test } from "vitest";
import { changedPreferences, DEFAULT_SCENE_FLOW, explainFlow, normalizeFlow, setFlowPreference } from "./preferences";

test("unknown preferences are replaced by the defaults, and nobody but the member plays the Persona", () => {
  expect(DEFAULT_SCENE_FLOW).toEqual({
    progression: "balanced",
    initiative: "enabled",
    pacing: 50,
    environment: "enabled",
    transitions: "automatic",
    storyTime: "contextual",
    personaAgency: "strict",
  });
  // "Gentle" isn't the stored value "gentle", so the default takes its place. A field without a
  // card, such as more, is dropped.
  expect(normalizeFlow({ progression: "Gentle", initiative: "subtle", personaAgency: "loose", more: 1 })).toEqual({
    ...DEFAULT_SCENE_FLOW,
    initiative: "subtle",
  });
  // Covers both ends of the range, rounding, and text. Empty text counts as 0 because Number("")
  // is 0, while null and undefined fall back to 50.
  const pacing = [120, -3, 42.5, "70", "", null, undefined, "fast"].map(
    (value) => normalizeFlow({ pacing: value }).pacing,
  );
  expect(pacing).toEqual([100, 0, 43, 70, 0, 50, 50, 50]);
});

test("a preference can be changed, and an invalid one is refused with a reason", () => {
  expect(setFlowPreference({}, "pacing", "30")).toEqual({ ...DEFAULT_SCENE_FLOW, pacing: 30 });
  expect(() => setFlowPreference({}, "personaAgency", "strict")).toThrow("Persona agency is an immutable RP rule.");
  expect(() => setFlowPreference({}, "pacing", "soon")).toThrow("Pacing must be a number.");
  expect(() => setFlowPreference({}, "initiative", "always")).toThrow("Unsupported Scene Flow setting.");
  // Every ordinary object inherits toString, so this case fails if the lookup stops checking for
  // own properties.
  expect(() => setFlowPreference({}, "toString", "always")).toThrow("Unsupported Scene Flow setting.");
});

test("only changed preferences are stored", () => {
  expect(changedPreferences({}, { ...DEFAULT_SCENE_FLOW, pacing: 30 })).toEqual({ pacing: 30 });
});

test("the pace is put into words", () => {
  // These are the two values on either side of each limit.
  const words = [33, 34, 66, 67].map((pacing) => explainFlow({ pacing }).pacing);
  expect(words).toEqual(["Slower", "Balanced", "Balanced", "Faster"]);
});
