/*
 * Checks how a flat list of old messages becomes turns. Each case passes a small bundle, sometimes
 * with commitments by turn id, and reads the returned projection. Being shown and being committed
 * are tested apart, because a selected flag alone never settles what is part of the story.
 */
import { expect, test } from "vitest";
import { isSelected, readLegacyBundle } from "./legacy-bundle";

const reply = (id: number, turn_group?: string, is_selected?: unknown) => ({
  id,
  role: "assistant",
  turn_group,
  is_selected,
});

test("a selected reply is shown, but doesn't count as part of the story", () => {
  const bundle = {
    conversation: { id: 7 },
    messages: [{ id: 1, role: "user", mood: "calm" }, reply(2, "t", "0"), reply(3, "t", "1")],
  };
  const before = structuredClone(bundle);
  const { original, turns, transcript, ...rest } = readLegacyBundle(bundle);
  expect(turns).toMatchObject([{ id: "t", displayedVariantId: "3", committedVariantId: null, canonStatus: "unknown" }]);
  expect(transcript).toMatchObject([
    { kind: "message", message: { mood: "calm" } },
    { kind: "assistant-turn", turnId: "t" },
  ]);
  expect(rest).toEqual({ rpId: "7", warnings: [], requiresAuthoritativeCanon: true });
  // The result must be a separate copy, so a change to it can't reach the caller's bundle.
  original.conversation = "changed";
  expect(bundle).toEqual(before);
});

test.each([
  ["known to be open", null, "provisional"],
  ["committed", "2", "committed"],
])("a turn that is %s is marked as that", (_what, committed, canonStatus) => {
  const { turns } = readLegacyBundle({ messages: [reply(2, "t")] }, { t: committed });
  expect(turns).toMatchObject([{ committedVariantId: committed, canonStatus }]);
});

test("what isn't known is listed as a warning, and invalid data is refused", () => {
  // Message 1 has no group and forms a turn of its own. Replies 2 and 3 both lack a flag, which
  // counts as selected, so neither is displayed.
  const { warnings, turns, rpId } = readLegacyBundle({ messages: [reply(1), reply(2, "t"), reply(3, "t")] });
  expect(warnings).toEqual(["No turn grouping evidence for message 1", "Ambiguous displayed selection for t"]);
  expect(turns.map(({ displayedVariantId }) => displayedVariantId)).toEqual(["1", null]);
  expect(rpId).toBe("");
  // Ids are compared as text, so 1 and "1" collide.
  expect(() => readLegacyBundle({ messages: [reply(1), { id: "1", role: "user" }] })).toThrow(/duplicate legacy/);
  expect(() => readLegacyBundle({ messages: [reply(1, "t")] }, { t: "9" })).toThrow("missing variant for t");
  expect([false, 0, "false", "0", " NO ", "off"].some(isSelected)).toBe(false);
  expect([undefined, null, "", 1, "yes"].every(isSelected)).toBe(true);
});
