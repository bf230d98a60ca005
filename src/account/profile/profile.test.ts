/*
 * Checks how a typed profile becomes the changes that are sent, and which copies of it are kept on
 * the device. The first group passes a filled form through withTyped, then asks profileProblem or
 * changesOf to compare the result with the shown profile. The last test uses a store in memory.
 */
import { describe, expect, it, test } from "vitest";
import { memoryStore } from "../../kit/memory-store";
import { keepProfile } from "./device-copies";
import { changesOf, NO_PROFILE, profileProblem, withTyped } from "./profile";

/**
 * This handle has 30 characters, more than the 24 that a newly chosen one may have.
 */
const shown = { ...NO_PROFILE, name: "Mira", handle: "a_handle_of_thirty_characters_", email: "m@example.org" };

describe("an edited profile", () => {
  // The spaces around the name are trimmed away, so it equals the shown "Mira" and must not count
  // as a change.
  const typed = { name: " Mira ", handle: "", bio: "", site: "", social: "" };

  test.each([
    ["a long handle from sign-up, left alone", shown.handle, null],
    ["another one as long", `${shown.handle.slice(1)}x`, "Handles use 3–24 letters, numbers or underscores."],
    ["two letters", "ab", "Handles use 3–24 letters, numbers or underscores."],
    ["an at sign before it", "@Night_Owl", null],
    ["two of them", "@@night", "Handles use 3–24 letters, numbers or underscores."],
  ])("%s", (_, handle, problem) => {
    expect(profileProblem(shown, withTyped(shown, { ...typed, handle }))).toBe(problem);
  });

  it("is sent as only the changed fields, without at signs and outer spaces", () => {
    const edited = withTyped(shown, { ...typed, handle: "@Night_Owl", bio: " Rain, mostly. ", social: "@mira" });
    expect(changesOf(shown, edited)).toEqual({ handle: "Night_Owl", bio: "Rain, mostly.", social: "mira" });
    expect(changesOf(shown, withTyped(shown, { ...typed, handle: shown.handle }))).toEqual({});
  });
});

// Ben's copy is stored under his own key, but the shared key stays empty until Ana, the stored
// owner, is kept. The check for null therefore has to come before her call.
it("other pages get only the profile of the member who owns the device's data", () => {
  const store = memoryStore({ "rerozora.account.owner": "ana" });
  keepProfile("ben", { ...NO_PROFILE, name: "Ben" }, store);
  keepProfile(null, { ...NO_PROFILE, name: "Somebody" }, store);
  expect(store.read("rerozora-profile")).toBeNull();
  keepProfile("ana", { ...NO_PROFILE, name: "Ana" }, store);
  expect(store.read("rerozora-profile")).toContain("Ana");
  expect(store.read("rerozora.profile.v2.ben")).toContain("Ben");
});
