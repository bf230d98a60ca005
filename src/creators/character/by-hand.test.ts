/*
 * Checks that editing by hand loses nothing of a character, not even fields that the edits never
 * name. Each test puts drafts into a store as text, changes single fields through the simple and
 * the advanced way to write, and reads the character back whole. The records are written directly
 * under their keys, so these have to equal the keys that the draft code uses.
 */
import { expect, it } from "vitest";
import { storeOf } from "../../kit/storage-double";
import { characterDesk, characterDraft, characterNow, partCharacters } from "./draft";

const SIMPLE_KEY = "rerozora.preview.character.current.v1";
const SHEET_KEY = "rerozora.preview.character.advanced.v1";
const ASIDE_KEY = "rerozora.preview.character.savedDrafts.v1";
const PORTRAIT = "data:image/jpeg;base64,AAAA";

/**
 * Both records start with the same id and the same time, so they are one character and neither is
 * newer.
 */
const SHARED = { id: "character-a", title: "Aurel", description: "A clerk.\n", updated: "2024-05-01T10:00:00.000Z" };

/** With something of every kind, as the steps store it. */
const AUREL = {
  ...{ ...SHARED, mode: "advanced", source_name: "Harbour tales", content_rating: "SFW", visibility: "Unlisted" },
  ...{ canon_mode: "Canon", tags: ["clerk"], appearance_overview: "Grey. ", localPortrait: PORTRAIT, mood: "calm" },
  fields: {
    identity: { full_name: "Aurel Hale", aliases: ["Ash", "Birch"], age: "41", languages: [], education: "Some" },
    appearance: { height: "tall", scars: "one, on the left hand" },
    personality_profile: { traits: ["Curious", "Loyal, to a fault"], fears: "Deep water" },
    preferences: { likes: "Rain" },
    relationships: { family: "A sister" },
    life_history: { secrets: "He burned the letters." },
    current_life: { pets: "A heron" },
    rp_behavior: { accent: "Northern" },
    knowledge_skills: { weaknesses: "Numbers" },
    lore: { weaknesses: "Iron", powers: ["Tides", "Fog"] },
    continuity: { immutable_facts: "He can't swim." },
    homeland: { river: "Ister" },
  },
  payload: {
    autofill: {
      ...{ source_url: "https://a.example/x", selected_source_url: "", source_name: "Original", demo: false },
      ...{ reviewed_at: "2024-04-01T10:00:00.000Z", accepted_paths: ["identity.age"] },
      references: [{ title: "A page", url: "https://a.example/x" }],
    },
    theme: "sea",
  },
};

const words = (...entered: [string, unknown][]) => new Map(entered);

it("a character comes whole through an edit of one word in either way to write, and through My Drafts", () => {
  const device = storeOf({
    [SIMPLE_KEY]: JSON.stringify({ ...SHARED, mode: "advanced", localPortrait: PORTRAIT }),
    [SHEET_KEY]: JSON.stringify(AUREL),
    // A copy of before, with the picture of before.
    [ASIDE_KEY]: JSON.stringify([{ ...AUREL, localPortrait: `${PORTRAIT}OLD`, title: "A." }]),
  });
  partCharacters(device, "advanced");
  const desk = characterDesk(device);
  characterDraft(device, "advanced").change(words(["fields.lore.species", "Human"]));
  characterDraft(device, "simple").change(words(["description", "A clerk who left."]));
  // The edits may change the time and the mode, so neither is compared. The picture is checked
  // apart, through the desk. All else has to come back, since toMatchObject fails on any expected
  // field that is lost.
  const { localPortrait, updated: _, mode: __, ...written } = AUREL;
  const after = {
    ...{ ...written, description: "A clerk who left." },
    fields: { ...AUREL.fields, lore: { ...AUREL.fields.lore, species: "Human" } },
  };
  expect([characterNow(device), desk.picture()]).toMatchObject([after, localPortrait]);

  expect(desk.keep()).toBe(true);
  // The list began with an older copy that had another title and picture. A single entry with the
  // new words shows that keep replaced it.
  expect(desk.aside()).toMatchObject([{ draft: after, picture: localPortrait }]);
  // The entries run in order: the first open empties the desk, so the second has to bring
  // everything back from the saved list.
  expect([desk.open(null), desk.open(desk.aside()[0]?.draft ?? null, desk.aside()[0]?.picture)]).toEqual([true, true]);
  expect([characterNow(device), desk.picture()]).toMatchObject([after, localPortrait]);
});

it("a character of a few lines keeps what nobody asks for", () => {
  const device = storeOf({
    [SIMPLE_KEY]: JSON.stringify({ ...SHARED, mode: "simple", summary: "Once.", cast: ["a"] }),
  });
  characterDraft(device, "simple").change(words(["title", "Aurel Hale"]));
  expect(characterNow(device)).toMatchObject({
    ...SHARED,
    title: "Aurel Hale",
    summary: "Once.",
    cast: ["a"],
    updated: expect.any(String),
  });
  // There is no advanced record yet, so its first change has to keep what only the simple one
  // holds.
  characterDraft(device, "advanced").change(words(["fields.lore.species", "Human"]));
  expect(characterNow(device)).toMatchObject({ title: "Aurel Hale", summary: "Once.", cast: ["a"] });
});
