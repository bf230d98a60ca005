/*
 * Tries out which documents `validateBackup` refuses, and with which sentence. The sample story
 * becomes a valid backup, `backupWith` spoils it at one place, and the table names the sentence
 * that has to come back. The last test goes the other way: it takes a document right at the depth
 * limit through unchanged, and exports a story with a bookmark that has lost its turn.
 */
import { expect, test } from "vitest";
import { jsonCopy } from "../../kit/json";
import { type Fields, recordOf } from "../../kit/read";
import { createBackup, validateBackup } from "./backup";
import { seedMeta, seedRp } from "./sample-story";

/**
 * Built anew on each call, because `backupWith` changes the result in place. A shared one would
 * carry the fault of one row into the next.
 */
const backup = () => jsonCopy(createBackup(seedRp("rp"), seedMeta()));

/** A valid backup but for the value at one place, such as `metadata.title`. Without a value, the field is missing. */
function backupWith(place: string, value?: unknown): unknown {
  const whole = backup();
  // `rp.turns.1.id` becomes the way `rp`, `turns`, `1` and the last name `id`. List positions work
  // as names too, so one walk serves lists and records.
  const names = place.split(".");
  const last = names.pop() ?? "";
  const within = names.reduce<Fields>((inner, name) => inner[name] as Fields, whole);
  if (value === undefined) delete within[last];
  else within[last] = value;
  return whole;
}
/**
 * `nested(2)` is `{ within: { within: "end" } }`, so the text lies as many levels down as the
 * number says.
 */
const nested = (depth: number): unknown => (depth === 0 ? "end" : { within: nested(depth - 1) });
const twice = [1, 2].map(() => ({ id: "a", name: "A" }));

// Each spoilt document has to pass the checks that run before the one it is meant for. The text of
// 20 MB reaches the limit by itself, and the rest of the backup takes it over. `__proto__` comes
// from `JSON.parse`, which makes it an ordinary field; in an object literal it would set the
// prototype, and the check wouldn't see it.
test.each<[string, unknown, string]>([
  ["a list", [], "Choose a REROZORA RP backup (version 1)."],
  ["another version", backupWith("version", "1"), "Choose a REROZORA RP backup (version 1)."],
  ["more than 20 MB", backupWith("more", "x".repeat(20 * 1024 * 1024)), "Backup exceeds the 20 MB limit."],
  ["a deep structure", backupWith("more", nested(5000)), "Backup structure is too deeply nested."],
  ["an unsafe name", backupWith("more", JSON.parse('{"__proto__": {}}')), "Backup contains an unsafe field."],
  ["a story without id", backupWith("rp.id", ""), "Backup RP history is invalid."],
  ["no title", backupWith("metadata.title"), "Backup metadata is invalid."],
  ["no scenes", backupWith("metadata.scenes"), "Backup is missing scenes."],
  ["no form drafts", backupWith("metadata.formDrafts"), "Backup is missing formDrafts."],
  ["15 categories", backupWith("metadata.bible.15"), "Backup World Bible categories are invalid."],
  ["one person twice", backupWith("metadata.cast", twice), "Backup cast records are invalid."],
  ["a nameless persona", backupWith("metadata.persona", { id: "" }), "Backup Persona is invalid."],
  ["a turn twice", backupWith("rp.turns.1.id", "rp:turn:1"), "Backup has invalid or duplicate turn IDs."],
  ["a message named as a reply", backupWith("rp.turns.1.prompt.id", "rp:reply:1"), "Backup prompt is invalid."],
  ["a reply without words", backupWith("rp.turns.1.variants.0.content"), "Backup reply is invalid."],
  [
    "a committed reply that is gone",
    backupWith("rp.turns.0.variants", []),
    "Backup contains a broken reply reference.",
  ],
  [
    "a bookmark of no turn",
    backupWith("metadata.checkpoints", [{ id: "c", turnId: "gone" }]),
    "Backup checkpoint points to a missing turn.",
  ],
])("%s is refused", (_what, document, sentence) => {
  expect(() => validateBackup(document)).toThrow(sentence);
});

test("a valid backup passes unchanged, and one can be made after a bookmarked turn was deleted", () => {
  // The document is at depth 0 and `more` at 1, so the innermost text is at 1 + 79 = 80, the
  // deepest that is allowed.
  const whole = { ...recordOf(backup()), more: nested(79) };
  expect(validateBackup(whole)).toEqual(whole);
  // `createBackup` validates its own result, so it would throw here if it kept the `turnId`.
  const metadata = { ...seedMeta(), checkpoints: [{ id: "c", title: "Here", turnId: "gone" }] };
  expect(createBackup(seedRp("rp"), metadata).metadata.checkpoints).toEqual([{ id: "c", title: "Here" }]);
});
