/*
 * Checks how catalogue facts and written texts are joined under one key, and how a document is
 * prepared for reading.
 */
import { expect, it } from "vitest";
import { legalTexts } from "../../build/written-texts";
import { sha256 } from "../kit/sha256";
import { documentsWith, readable } from "./sign-up-texts";

it("a text has its document's facts and its own digest, and is shown without its version line", async () => {
  const documents = documentsWith(legalTexts("en"));
  const { text = "", ...facts } = documents.terms ?? {};
  expect(facts).toEqual({
    title: "Terms of Service",
    distribution: "all",
    version: "2.2",
    effectiveDate: "2026-10-19",
    contentHash: await sha256(text),
  });
  // With CRLF line ends the version line still goes, while a line with "Version" further in stays.
  const dated = documentsWith({
    terms: { text: "# Terms\r\nVersion 2.2\r\nThe Version you accept — here.\n", hash: "" },
  });
  expect(readable(dated.terms)).toBe("# Terms\nThe Version you accept — here.\n");
  // `dated` was given no privacy text, so documentsWith leaves that key out.
  expect(readable(dated.privacy)).toBe("This document is unavailable.");
});
