import { expect, it } from "vitest";
import { documentsWith, readable } from "./sign-up-texts";

it("a text carries its document's facts and its own digest, and is read without its version line", async () => {
  const text = "# Terms\r\nVersion 2.2\r\nThe Version you accept — here.\n";
  const documents = await documentsWith(new Map([["terms", text]]));
  expect(documents).toEqual({
    terms: {
      title: "Terms of Service",
      distribution: "all",
      version: "2.2",
      effectiveDate: "2026-10-19",
      text,
      contentHash: "7468a864243139b9ce02d6ae7207080fe7d2b844e85c6cbf03a977ff56b66d7a",
    },
  });
  expect(readable(documents.terms)).toBe("# Terms\nThe Version you accept — here.\n");
  expect(readable(documents.privacy)).toBe("This document is unavailable.");
});
