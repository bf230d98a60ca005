/*
 * Checks on small hand-made rows which imported records a story may see, what a search finds, and
 * how records are counted and summarised.
 */
import { expect, it } from "vitest";
import { countExtracted, scopedImportData, searchRows, summarizeImport, summaryFile } from "./records";

const RP = { id: "rp" };
/**
 * Only i is eligible: its rpId matches once trimmed, while j has a blank sourceType and k belongs
 * to another story.
 */
const IMPORTS = [
  { id: "i", rpId: " rp ", sourceType: "Text" },
  { id: "j", rpId: "rp", sourceType: " " },
  { id: "k", rpId: "other", sourceType: "Text" },
];
const row = (importId: string, others = {}) => ({ importId, rpId: "rp", ...others });

it("only imports of this story are read, and a search never finds restricted text", () => {
  // The rows of j and k drop out although their own rpId is rp, because their imports aren't
  // eligible.
  const messages = [row("i", { content: "Lamp" }), row("i", { content: "Lamp", restricted: true }), row("j"), row("k")];
  const data = scopedImportData(RP, { imports: IMPORTS, messages, entries: null });
  expect([data.imports.length, data.messages.length, data.entries]).toEqual([1, 2, []]);
  expect(searchRows(data.messages, "lamp", "content")).toHaveLength(1);
  // A story id of spaces trims to nothing and must not match an import whose rpId is empty too.
  expect(scopedImportData({ id: " " }, { imports: [{ id: "x", rpId: "", sourceType: "Text" }] }).imports).toEqual([]);
});

it("counts each record once, and the summary has no text of the conversation", () => {
  // The shared targetId c makes one character. The two locations have no id at all, so their
  // positions 2 and 3 keep them apart, and constructor is no known kind.
  const entries = [
    row("i", { kind: "characters", targetId: "c" }),
    row("i", { kind: "characters", targetId: "c", id: "2" }),
    row("i", { kind: "locations" }),
    row("i", { kind: "locations" }),
    row("i", { kind: "constructor" }),
  ];
  expect(countExtracted(entries)).toEqual({ characters: 1, locations: 2, events: 0, memories: 0, knowledge: 0 });
  const summary = summarizeImport({ id: "i", status: "partial" }, { messages: [row("i")], entries, steps: [] });
  expect(summary).toMatchObject({ importId: "i", originalDateRange: null, totalMessages: 1, processingSteps: 0 });
  expect(summaryFile("chat-7/b ä")).toBe("rerozora-import-summary-chat-7b.json");
});
