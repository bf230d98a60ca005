/*
 * Checks that a search text is removed only when one member follows another.
 */
import { expect, test } from "vitest";
import { announceNow } from "../kit/events";
import type { Backend } from "./client";
import { emptyForOthers } from "./empty-for-others";

test("what was searched for stays with its member, and a visitor's words with whoever signs in", () => {
  const field = document.createElement("input");
  emptyForOthers(field);
  field.value = "appeal";
  const after = (id: string | null) => {
    window.RerozoraBackend = { user: () => id && { id } } as unknown as Backend;
    announceNow("rerozora:session");
    return field.value;
  };
  // Null stands for signing out. It leaves the remembered member in place, so ann finds her text
  // again, while ben differs from her and empties the field.
  expect(["ann", null, "ann", null, "ben"].map(after)).toEqual(["appeal", "appeal", "appeal", "appeal", ""]);
  window.RerozoraBackend = undefined;
});
