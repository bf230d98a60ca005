import { expect, test } from "vitest";
import { turnsOf } from "../model/sample-turns";
import type { RpTurn } from "../model/types";
import { memberProse } from "./member-prose";
import { dayPhaseOf } from "./story-time-icon";
import { countUnchanged, transcriptItems } from "./transcript-items";

const story = turnsOf({ says: "One" }, { says: "Two" }, { says: "Three" });

test.each([
  ["nothing", story, 6],
  [
    "another reply chosen for the latest turn",
    turnsOf({ says: "One" }, { says: "Two" }, { says: "Three", displayedVariantId: "t3:1" }),
    6,
  ],
  ["the story has continued", turnsOf({ says: "One" }, { says: "Two" }, { says: "Three" }, { says: "Four" }), 5],
  ["the latest turn is gone", turnsOf({ says: "One" }, { says: "Two" }), 3],
  ["the latest message has another text", turnsOf({ says: "One" }, { says: "Two" }, { says: "Drei" }), 4],
  ["an old reply has another text", turnsOf({ says: "One", replies: ["No."] }, { says: "Two" }, { says: "Three" }), 1],
  ["another story", turnsOf({ id: "other", says: "One" }), 0],
])("how many items keep their elements after a change: %s", (_change, now, kept) => {
  expect(countUnchanged(transcriptItems(story), transcriptItems(now))).toBe(kept);
});

test("the story's time is shown where it changes, unless a reply only guesses it", () => {
  const at = (value: string, evidence = "explicit"): Partial<RpTurn> => ({
    variants: [{ id: "v", content: "", promptRevision: 0, raw: {}, events: [{ key: "time:phase", value, evidence }] }],
  });
  const turns = ["Dusk", "Dusk", "Night", "Dusk"].map((phase) => ({ ...at(phase), committedVariantId: "v" }));
  const told = turnsOf(...turns, { ...at("Noon", "guessed"), committedVariantId: "v" }, at("Dawn"));
  expect(transcriptItems(told).flatMap(({ kind, text }) => (kind === "time" ? [text] : []))).toEqual([
    "Dusk",
    "Night",
    "Dusk",
  ]);
});

test.each([
  ["I nod. “Go,” I say.", "<p><em>I nod. </em>“Go,”<em> I say.</em></p>"],
  ["“Never closed, all of it", "<p>“Never closed, all of it</p>"],
  ["He began: “and never closed", "<p><em>He began: “and never closed</em></p>"],
  ["I nod. *Go*, I think.\n\nI <go>.", "<p>I nod. <em>Go</em>, I think.</p><p><em>I &lt;go&gt;.</em></p>"],
])("narration and speech are told apart in %j", (text, drawn) => {
  expect(String(memberProse(text))).toBe(drawn);
});

test.each([
  ["Early morning", "sunrise"],
  ["Late evening", "moon"],
  ["Afternoon", "sun"],
  ["Twilight", "sunset"],
  ["", "unknown"],
])("the icon for the time %j is %s", (time, phase) => {
  expect(dayPhaseOf(time)).toBe(phase);
});
