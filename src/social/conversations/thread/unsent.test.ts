/*
 * Checks that `readUnsent` makes stored data usable: "sending" becomes "failed", and a bare string
 * gives the same as `NOTHING`.
 */
import { expect, it } from "vitest";
import { NOTHING, readUnsent } from "./unsent";

it("a stored message comes back as not delivered, even if it was being sent", () => {
  const message = { clientId: "c1", body: "Hello", createdAt: "2026-05-01T10:00:00Z" };
  const kept = { draft: "And", messages: [{ ...message, status: "sending" }] };
  expect(readUnsent(kept)).toEqual({ draft: "And", messages: [{ ...message, status: "failed" }] });
  expect(readUnsent("nonsense")).toEqual(NOTHING);
});
