/*
 * Checks the pure functions that turn screens into addresses and back, without a page or a social
 * layer.
 */
import { describe, expect, it } from "vitest";
import { entryIn, forNewSession, hubQuery, parentAddress, withParam } from "./address";
import { viewNamed } from "./sections";

it("keeps in the address what a view needs, and nothing empty", () => {
  expect(hubQuery("thread", { id: "a b", focus: "", tab: null })).toBe("?view=thread&id=a+b");
  expect(withParam("?view=discover&q=ana", "q", "")).toBe("?view=discover");
  expect(withParam("?view=discover", "cat", "people")).toBe("?view=discover&cat=people");
});

// "toString" is on the list because plain objects inherit it, and "Feed" because case counts.
it.each([null, "", "personRow", "toString", "Feed"])("shows the feed for a view named %s", (name) => {
  expect(viewNamed(name)).toBe("feed");
});

describe("the next screen", () => {
  it.each([
    ["?view=thread&id=1", "?view=messages"],
    ["?view=blocked", "?view=discover"],
    ["?view=nothing", "?view=feed"],
  ])("leads up from %s to %s", (from, to) => expect(parentAddress(from)).toBe(to));

  // `forNewSession` keeps the view but drops all its parameters. A thread belongs to the last
  // member, so it gives way to the feed, as does an address without a view.
  it.each([
    ["?view=profile&user=ben&tab=characters", "?view=profile"],
    ["?view=thread&id=1", "?view=feed"],
    ["", "?view=feed"],
  ])("leads another member from %s to %s", (from, to) => expect(forNewSession(from)).toBe(to));
});

it("knows its own entries of the history", () => {
  expect(entryIn({ social: true, depth: 2 })).toEqual({ social: true, depth: 2 });
  expect([entryIn(null), entryIn({ rerozoraAppDepth: 3 })]).toEqual([null, null]);
});
