/*
 * Pins down how the functions of `./records` read, filter, count, check and date memories, mostly
 * with tables of inputs and expected results. The filter cases share one small set of people and
 * memories, so changing a fixture shifts several expected orders at once. Expected ids are
 * compared as ordered lists, which tests sorting along with filtering.
 */
import { expect, it, test } from "vitest";
import {
  filterMemories,
  findAgainAfter,
  formatDay,
  type MemoryFilters,
  memoryStats,
  normalizeMemories,
  type StoryMemory,
  validateMemoryDraft,
} from "./records";

// Strictness differs by field. The numeric id 0 becomes "0" and is kept, while `isPrivate: "true"`
// doesn't count as true and `active: "false"` doesn't remove the record, because only real
// booleans are accepted there.
it("reads any record as a memory, lists each once, and keeps unknown fields", () => {
  const rough = {
    id: 0,
    type: "event",
    significance: "Huge",
    participants: ["a", "a", 7],
    whoRemembers: "a",
    perspectives: ["x"],
    image: "other.webp",
    isPrivate: "true",
    evidenceKind: "Perspective",
    origin: "automatic",
    active: "false",
    sourceTurnId: "t1",
  };
  // Only the first record survives: the twin has the same id once 0 is text, the third has an
  // empty id, the fourth is inactive, and the last two aren't records.
  const records = [rough, { id: "0", title: "twin" }, { id: "" }, { id: "gone", active: false }, null, "text"];
  expect(normalizeMemories(records)).toEqual([
    {
      id: "0",
      title: "",
      summary: "",
      type: "Other",
      significance: "Moderate",
      date: "",
      participants: ["a", "7"],
      whoRemembers: [],
      relatedIds: [],
      perspectives: {},
      lockedFields: [],
      image: "",
      isPrivate: false,
      evidenceKind: "fact",
      origin: "manual",
      updatedAt: "",
      active: true,
      sourceTurnId: "t1",
    },
  ]);
  // A single record outside an array isn't taken for a list of one.
  expect(normalizeMemories({ id: "a" })).toEqual([]);
});

const PEOPLE = [
  { id: "p", name: "Robin", isPersona: true },
  { id: "m", name: "Mara", isPersona: false },
];
/**
 * The gaps matter: "cafe" has no `updatedAt`, so it is ordered by its date, the other two have no
 * date, and "x" is nobody in `PEOPLE`.
 */
const MEMORIES = [
  { id: "cafe", title: "Café", date: "2024-05-01", significance: "High", whoRemembers: ["p"] },
  { id: "bond", title: "A bond", type: "Relationship", whoRemembers: ["m"], updatedAt: "2025-01-01T00:00:00.000Z" },
  {
    id: "secret",
    title: "The letter",
    isPrivate: true,
    participants: ["m"],
    significance: "Major",
    whoRemembers: ["x"],
  },
];

// Ties keep the order of the input. Under "oldest", "bond" and "secret" both have an empty date,
// so they stay in that order ahead of "cafe".
test.each<[string, MemoryFilters, string[]]>([
  ["the most recent first, by their date where nothing else is known", {}, ["bond", "cafe", "secret"]],
  ["the undated first among the oldest", { sort: "oldest" }, ["bond", "secret", "cafe"]],
  ["the weightiest first", { sort: "importance" }, ["secret", "cafe", "bond"]],
  ["by title", { sort: "title" }, ["bond", "cafe", "secret"]],
  ["the persona's", { tab: "My Persona" }, ["cafe"]],
  ["what characters remember, not what they took part in", { tab: "Characters" }, ["bond"]],
  ["important moments", { tab: "Important Moments" }, ["cafe", "secret"]],
  ["a person who remembers or took part", { person: "m" }, ["bond", "secret"]],
  ["accents don't matter", { query: "cafe" }, ["cafe"]],
  ["names are searched", { query: "mara" }, ["bond"]],
  ["a hidden memory isn't found by what it says", { query: "letter" }, []],
  ["but by being hidden", { query: "hidden" }, ["secret"]],
  ["and by its words once it is revealed", { query: "letter", revealed: ["secret"] }, ["secret"]],
])("%s", (_name, filters, ids) => {
  expect(filterMemories(MEMORIES, filters, PEOPLE).map(({ id }) => id)).toEqual(ids);
});

// The three who remember are "p", "m" and "x". An id counts even if no known person has it.
it("counts all memories, the significant and private ones, and those who remember them", () => {
  expect(memoryStats(MEMORIES)).toEqual({ total: 3, significant: 2, private: 1, rememberedBy: 3 });
});

/**
 * Passes all checks as it stands, so each case below breaks one thing and gets the message for
 * just that.
 */
const whole: Partial<StoryMemory> = { title: "A", summary: "B", whoRemembers: ["p"] };
test.each<[Partial<StoryMemory> | null, string]>([
  [null, "Give the memory a title."],
  [{ ...whole, title: "  " }, "Give the memory a title."],
  [{ ...whole, summary: "" }, "Describe the memory."],
  [{ ...whole, whoRemembers: [] }, "Select at least one character who remembers this."],
  [
    { ...whole, evidenceKind: "perspective", perspectives: { p: " " } },
    "Add at least one character perspective for a subjective memory.",
  ],
  [{ ...whole, evidenceKind: "perspective", perspectives: { p: "I saw it." } }, ""],
])("%o: %s", (memory, said) => expect(validateMemoryDraft(memory)).toBe(said));

// Shorter dates are completed with the first month or day. "2024-13-01" has the shape of a day but
// isn't one, so it comes back unchanged.
test.each([
  ["", "Date unknown"],
  ["2024-05-01", "May 1, 2024"],
  ["2024-05", "May 1, 2024"],
  ["0874", "Jan 1, 874"],
  ["The third winter", "The third winter"],
  ["2024-13-01", "2024-13-01"],
])("the date %j reads %s", (date, words) => expect(formatDay(date)).toBe(words));

// In the second lookup "draft" is gone. "double" has the same text but was known before, so the
// new "stored" is the match. In the third, nothing new is there and the result is undefined.
test("a memory is found again under another id, and isn't confused with one that has the same text", () => {
  const [draft, double, stored] = normalizeMemories(["draft", "double", "stored"].map((id) => ({ id, title: "Dusk" })));
  const before = [draft, double] as StoryMemory[];
  const found = (now: unknown[]) => findAgainAfter(before)(before[0] as StoryMemory, now as StoryMemory[])?.id;
  expect([found([double, draft]), found([double, stored]), found([double])]).toEqual(["draft", "stored", undefined]);
});
