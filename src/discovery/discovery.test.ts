/*
 * Checks the discovery logic on plain objects and on markup as text. Stored texts are first turned
 * into labels and lists, and a small library is then filtered, sorted and counted. The later
 * results depend on the earlier ones, since options match items by their labels.
 */
import { describe, expect, it } from "vitest";
import { apply, type DiscoveryState, initial } from "./filter";
import { tokens, values } from "./item-values";
import { label } from "./label";
import { panelMarkup } from "./panel";

const looking = (changes: Partial<DiscoveryState>): DiscoveryState => ({ ...initial(), ...changes });
const titles = (items: readonly { title: string }[]) => items.map(({ title }) => title).join(", ");

// `label` decodes exactly twice, so a text that was escaped three times keeps one entity. A lone
// `<` stays, because only one with a later `>` is taken for a tag.
it.each([
  ["&amp;lt;b&amp;gt;Slow&amp;lt;/b&amp;gt; burn", "Slow burn"],
  ["&amp;amp;lt;b>", "&lt;b>"],
  ["<script>steal()</script >Dark <i>tone</i>", "Dark tone"],
  ["a < b", "a < b"],
  ["x".repeat(130), "x".repeat(100)],
  [null, ""],
  [7, "7"],
])("%j is shown as %j", (value, shown) => expect(label(value)).toBe(shown));

// The items of a list are split again, so "Grief, Hope" gives two labels. A word with 85 or more
// characters or with a brace is dropped without its neighbours.
it.each([
  ['["Slow Burn", "Grief, Hope"]', ["Slow Burn", "Grief", "Hope"]],
  [
    ["Slow Burn", ["Grief"]],
    ["Slow Burn", "Grief"],
  ],
  ["Slow Burn; Grief |\nHope,", ["Slow Burn", "Grief", "Hope"]],
  ["[not json", []],
  [{ a: 1 }, []],
  [`${"x".repeat(85)}, {odd}, fine`, ["fine"]],
])("reads the labels in %j: %j", (value, found) => expect(tokens(value)).toEqual(found));

describe("a library", () => {
  // "Night" is nsfw, so it fails the rating check in each `apply` case below, even where its genre
  // matches.
  const library = [
    { title: "Storm", tags: ["Hurt/Comfort"], taxonomy: { genres: ["Mystery"], tone: "Quiet" }, canon_mode: "full au" },
    { title: "apple", genre: "Comedy", tone: "Quiet", canon: "canon inspired", created_at: "2026-02-01" },
    { title: "Night", genres: ["comedy"], rating: "nsfw" },
    { title: "Bridge", genres: "Comedy, Crime", tones: ["Witty"], created: "2026-05-01", content_rating: "sfw" },
  ];

  it.each<[string, Partial<DiscoveryState>, string]>([
    ["what the app may show", {}, "Storm, apple, Bridge"],
    ["either of two genres", { selected: { genres: ["Mystery", "Comedy"] } }, "Storm, apple, Bridge"],
    ["a genre and a tone", { selected: { genres: ["Comedy"], tone: ["Quiet"] } }, "apple"],
    ["a trope that is only a tag", { selected: { tropes: ["Hurt / Comfort"] } }, "Storm"],
    ["a canon, however written", { canon: "Canon-Inspired" }, "apple"],
    ["a rating that isn't allowed", { rating: "NSFW" }, ""],
    ["the newest first, the undated last", { sort: "Newest" }, "Bridge, apple, Storm"],
    ["the alphabet", { sort: "A–Z" }, "apple, Bridge, Storm"],
  ])("filters by %s", (_, state, found) => expect(titles(apply(library, looking(state)))).toBe(found));

  it("counts for each option how many stories it would show as the only choice in its group", () => {
    // A group's own choice doesn't limit its counts: Mystery and Comedy are counted among the
    // Quiet items Storm and apple, but Witty and Quiet among the Comedy items apple and Bridge.
    const drawn = String(panelMarkup(looking({ selected: { genres: ["Comedy"], tone: ["Quiet"] } }), library));
    // Line breaks are removed first, since the pattern needs both tags side by side.
    const countOf = (option: string) =>
      new RegExp(`<span>${option}</span><small>(\\d+)</small>`).exec(drawn.replace(/\s*\n\s*/g, ""))?.[1];
    expect([countOf("Mystery"), countOf("Comedy"), countOf("Witty"), countOf("Quiet")]).toEqual(["1", "1", "1", "1"]);
    expect(drawn).toContain("No fandoms in this catalog yet.");
  });

  it("offers the options that the catalogue names for a group, but no plain tags", () => {
    const item = { tags: ["Lighthouse"], taxonomy: { tone: ["Salty"] } };
    const drawn = String(panelMarkup(initial(), [item]));
    expect([drawn.match(/value="Salty"/g)?.length, drawn.includes("Lighthouse")]).toEqual([1, false]);
    // The tag still counts when items are filtered by tone.
    expect(values(item, "tone")).toEqual(["Salty", "Lighthouse"]);
  });
});
