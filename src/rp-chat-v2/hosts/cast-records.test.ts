/*
 * Checks how the cast is shown, saved, removed from and added to, on stories that `readStory`
 * builds from plain objects, without an app or a server. `story` makes new data for each test,
 * `shown` gives the cast as its screen reads it, and `first` picks the member that most tests
 * edit. A save takes the member as edited and as opened, so calling `first` again stands for
 * reopening the editor, while keeping an older result stands for an editor left open.
 */
import { expect, it, test } from "vitest";
import { presenceIn } from "../model/rows";
import type { RpData } from "../model/story-data";
import { readStory } from "../model/story-state";
import { type CastMember, canonicalizeCast } from "../modules/cast-characters/cast";
import { addFromLibrary, castIn, removeCastMember, saveCastMember } from "./cast-records";
import { memoriesIn } from "./memories-records";

/**
 * The row's id is "c1", but the identity is "ines", from `sourceCharacterId`. The texts are spread
 * over `description`, `profile` and `character_profile`, so the tests can tell which source is
 * read. `species` is there as a field that no editor changes.
 */
const INES = {
  id: "c1",
  sourceCharacterId: "ines",
  name: "Ines",
  description: "Keeps the light.",
  image_url: "https://pictures.example/ines.webp",
  profile: { details: "Dry.", bio: "Kept." },
  character_profile: {
    public_description: "A keeper.",
    life_history: { background: "Born on a ferry." },
    identity: { occupation: "Lamp keeper" },
  },
  revision: 2,
  species: "human",
};

/**
 * The scene names Ines by her name and Wren by id, so both ways of naming people are covered.
 */
const story = (): RpData =>
  ({
    ...readStory({
      state: {
        world_bible: { characters: [INES, { id: "c2", name: "Wren" }] },
        scene: { present: ["Ines"], offscreen: ["c2"] },
        relationship: { items: [{ id: "r", a: "c1", b: "c2" }] },
      },
    }),
    formDrafts: {},
  }) as unknown as RpData;

/**
 * Turns the stored presence back into the true, false or undefined that `castIn` expects from its
 * callback.
 */
const shown = (data: RpData): CastMember[] =>
  canonicalizeCast(castIn(data, ({ presence }) => (presence === "unknown" ? undefined : presence === "present")));
const first = (data: RpData): CastMember => {
  const [member] = shown(data);
  if (!member) throw new Error("The cast is empty.");
  return member;
};

it("characters are shown with the picture that they came with, and with their links", () => {
  expect(shown(story())).toMatchObject([
    {
      identityId: "ines",
      notes: "Keeps the light.",
      portrait: INES.image_url,
      presence: "present",
      sourceType: "library",
      role: "Lamp keeper",
      profile: { details: "Dry.", background: "Born on a ferry." },
      links: { relationships: 1, memories: 0 },
    },
    { identityId: "c2", portrait: "", presence: "offscreen", sourceType: "rp" },
  ]);
});

it("a renamed character stays in the scene, and in the memories that have their former name", () => {
  const memories = [{ id: "m", who_remembers: ["Ines"] }];
  const characters = [{ id: "c1", name: "Ines" }];
  const scene = { present: ["Ines"] };
  // The story before the renaming, where the memory and the scene both say "Ines".
  const before = {
    ...readStory({ memories, state: { world_bible: { characters }, scene } }),
    formDrafts: {},
  } as RpData;
  saveCastMember(before, { ...first(before), name: "Agnes" }, first(before));
  // Only the cast is taken from the saved story. Memories and scene still have the old name, so a
  // match can only come from what the renamed row has kept about itself.
  const stored = { memories, state: { world_bible: { characters: before.cast }, scene } };
  const data = { ...readStory(stored), formDrafts: {} } as RpData;
  expect(shown(data)).toMatchObject([{ name: "Agnes", presence: "present", links: { memories: 1 } }]);
  expect(memoriesIn(data)).toMatchObject([{ whoRemembers: ["c1"] }]);
  // The present name counts first, since another character may have the former one now.
  expect(presenceIn({ ...scene, offscreen: ["Agnes"] }, data.cast[0] ?? {})).toBe("offscreen");
});

it("a save only changes what the member has changed, since another device may have changed the rest", () => {
  const data = story();
  const previous = first(data);
  // Spaces and capitals don't make a name new: " wren " collides with "Wren". The error comes
  // before the cast is replaced, so the story is unchanged for the next steps.
  expect(() => saveCastMember(data, { ...previous, name: " wren " }, previous)).toThrow(
    "That character already exists",
  );
  // Plays the other device: the role changes after `previous` was read. The revision stays 2, so
  // the save below makes it 3.
  data.cast = data.cast.map((row) => (row.id === "c1" ? { ...row, role: "Keeper" } : row));
  saveCastMember(data, { ...previous, notes: "Tired.", profile: { ...previous.profile, details: "Drier." } }, previous);
  expect(data.cast[0]).toMatchObject({
    role: "Keeper",
    notes: "Tired.",
    profile: { details: "Drier.", bio: "Kept." },
    species: "human",
    revision: 3,
  });
  // Another device has had the same editor open since before this change.
  expect(() => saveCastMember(data, { ...previous, notes: "Rested." }, previous)).toThrow("Reopen before saving.");
  // The same note is accepted now, because the member is read again and the stored "Tired." is
  // what the editor started from.
  saveCastMember(data, { ...first(data), notes: "Rested." }, first(data));
  expect(data.cast[0]?.notes).toBe("Rested.");
  expect(() => saveCastMember(data, { ...previous, identityId: "x" }, previous)).toThrow(
    "Character is no longer in this RP.",
  );
});

test.each(["https://pictures.example/new.webp", ""])(
  "a picture changed to %j hides the one that the character came with",
  (portrait) => {
    const data = story();
    const previous = first(data);
    saveCastMember(data, { ...previous, portrait }, previous);
    // The row keeps its `image_url` in both cases. An empty portrait therefore has to count as a
    // choice and must not fall back to that picture.
    expect([first(data).portrait, data.cast[0]?.image_url]).toEqual([portrait, INES.image_url]);
  },
);

it("texts from the character's sheet can be changed, and stay empty once they were emptied", () => {
  const data = story();
  // Reads the member anew for each write, so none of them meets a conflict.
  const write = (words: Partial<CastMember>) => saveCastMember(data, { ...first(data), ...words }, first(data));
  const { profile } = first(data);
  write({ notes: "Tired." });
  // Saving a note must not touch the sheet.
  expect(data.cast[0]?.character_profile).toEqual(INES.character_profile);
  // Both texts came from the sheet: the role from `occupation`, the background from
  // `life_history`. Once emptied, they must not be filled from there again.
  write({ role: "", profile: { ...profile, background: "" } });
  expect(first(data)).toMatchObject({ role: "", profile: { details: "Dry.", background: "" } });
  expect(data.cast[0]?.character_profile).toMatchObject({ public_description: "A keeper." });
  write({ profile: { ...profile, background: "Born on a raft." } });
  expect(first(data).profile.background).toBe("Born on a raft.");
});

it("a removed character keeps their name in the relationships of others", () => {
  const data = story();
  removeCastMember(data, first(data));
  // The relationship's row stays, with the name written into it, since "c1" no longer leads to
  // anyone.
  expect([data.cast.map(({ id }) => id), data.relationships]).toMatchObject([["c2"], [{ aName: "Ines" }]]);
});

it("a character from the library is added to the cast only once", () => {
  const data = story();
  // The ids differ in type below: "ines" is already in the cast through `sourceCharacterId`, and
  // the number 3 has to be stored as "3".
  const character = { role: "", tags: [], description: "Maps.", image: "https://x.example/n.webp", ownedByUser: true };
  const chosen = [
    { ...character, id: "ines", name: "Ines" },
    { ...character, id: 3, name: "Noor" },
  ];
  // The first call skips Ines and adds Noor, the second skips both: two members plus one make
  // three.
  addFromLibrary(data, chosen);
  addFromLibrary(data, chosen);
  expect(shown(data)[2]).toMatchObject({ identityId: "3", content_id: "3", name: "Noor", portrait: character.image });
  expect(data.cast).toHaveLength(3);
});
