/*
 * Stores a wanted story as one member or visitor, then signs in as someone else or moves the
 * clock, and checks whether `wantedStory` still returns it.
 */
import { afterEach, expect, it, vi } from "vitest";
import type { Backend } from "../backend/client";
import { rememberWantedStory, wantedStory } from "./wanted-story";

const STORY = { id: "s", title: "Nine Seats", image: "", isOwn: true };
const signedIn = (id: string | null) => {
  window.RerozoraBackend = { user: () => id && { id } } as unknown as Backend;
};
afterEach(() => {
  // Brings back the real `Date`, which `setSystemTime` replaces even without fake timers.
  vi.useRealTimers();
  delete window.RerozoraBackend;
});

it.each([
  ["a visitor, taken up by the member they become", null, "ana", 1, STORY],
  ["a member, when they come back", "ana", "ana", 23, STORY],
  ["a member, never shown to the next one", "ana", "ben", 1, null],
  ["a member, a day later", "ana", "ana", 25, null],
])("a story that was wanted by %s", (_, before, after, hours, found) => {
  signedIn(before);
  rememberWantedStory(STORY);
  signedIn(after);
  vi.setSystemTime(Date.now() + hours * 3_600_000);
  expect(wantedStory()).toEqual(found);
});
