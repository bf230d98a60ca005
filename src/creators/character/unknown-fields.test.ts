/*
 * Seeds an in-memory store with stored characters, edits them through the same desk and draft
 * objects that the pages use, and checks that fields the edit did not name come out unchanged.
 * Most data follows one path: JSON under a storage key, one change by field path, then a read
 * through `characterNow` or the saved drafts. The last test goes further and passes the draft
 * through `saveCharacter` to a fake backend. `toMatchObject` lets objects have extra properties
 * but fixes the length of arrays, so an expected list with one entry also proves that nothing was
 * added.
 */
import { expect, it } from "vitest";
import { OWNER_KEY } from "../../backend/transport/account-data";
import { mapItem } from "../../backend/transport/records";
import { memoryStore } from "../../kit/memory-store";
import type { Fields } from "../../kit/read";
import { readCreation } from "../shared/account-creation";
import { characterDesk, characterDraft, characterNow, separateCharacters } from "./draft";
import { type CharacterSave, saveCharacter } from "./save";
import { keepCharacter, storedCharacter } from "./stored";

const SIMPLE_KEY = "rerozora.preview.character.current.v1";
const SHEET_KEY = "rerozora.preview.character.advanced.v1";
const SAVED_KEY = "rerozora.preview.character.savedDrafts.v1";
const PORTRAIT = "data:image/jpeg;base64,AAAA";

/**
 * The part that both pages store, with one id, so that the two records count as the same
 * character. The line break at the end of the description is deliberate: a text that nobody edited
 * has to keep it.
 */
const SHARED = { id: "character-a", title: "Aurel", description: "A clerk.\n", updated: "2024-05-01T10:00:00.000Z" };

/** With a value of every kind that the steps store. */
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

/**
 * Edits are a map from a dotted path to its new value, for example `fields.lore.species` to
 * `Human`.
 */
const changes = (...entered: [string, unknown][]) => new Map(entered);

it("editing one word on either page keeps everything else of a character, and so does My Drafts", () => {
  // The simple page's record holds only the shared lines, and the sheet's record holds everything.
  // A field that gets lost while the two are joined would therefore be missing below.
  const device = memoryStore({
    [SIMPLE_KEY]: JSON.stringify({ ...SHARED, mode: "advanced", localPortrait: PORTRAIT }),
    [SHEET_KEY]: JSON.stringify(AUREL),
    // An older copy, with an older picture.
    [SAVED_KEY]: JSON.stringify([{ ...AUREL, localPortrait: `${PORTRAIT}OLD`, title: "A." }]),
  });
  separateCharacters(device, "advanced");
  const desk = characterDesk(device);
  // The two edits go through different pages, one after the other, so the second must not write
  // back a state from before the first.
  characterDraft(device, "advanced").change(changes(["fields.lore.species", "Human"]));
  characterDraft(device, "simple").change(changes(["description", "A clerk who left."]));
  // The picture is compared separately, through the desk. The time and the mode are left out
  // because this test makes no claim about them.
  const { localPortrait, updated: _, mode: __, ...written } = AUREL;
  // The new `species` has to stand beside the `weaknesses` and `powers` that `lore` already had,
  // instead of replacing the group.
  const after = {
    ...{ ...written, description: "A clerk who left." },
    fields: { ...AUREL.fields, lore: { ...AUREL.fields.lore, species: "Human" } },
  };
  expect([characterNow(device), desk.picture()]).toMatchObject([after, localPortrait]);

  expect(desk.saveCopy()).toBe(true);
  // One entry is expected although the list began with one: the new copy has the same id,
  // `character-a`, and takes the place of the one titled "A.", together with its older picture.
  expect(desk.savedDrafts()).toMatchObject([{ draft: after, picture: localPortrait }]);
  // The desk is emptied first, so that what the next check reads can only have come from the saved
  // draft. The order of the two calls in the array matters.
  expect([desk.open(null), desk.open(desk.savedDrafts()[0]?.draft ?? null, desk.savedDrafts()[0]?.picture)]).toEqual([
    true,
    true,
  ]);
  expect([characterNow(device), desk.picture()]).toMatchObject([after, localPortrait]);
});

it("a draft with only a few lines keeps the fields that no page shows", () => {
  // There is no record from the sheet here, and no page has a field for `summary` or `cast`.
  const device = memoryStore({
    [SIMPLE_KEY]: JSON.stringify({ ...SHARED, mode: "simple", summary: "Once.", cast: ["a"] }),
  });
  characterDraft(device, "simple").change(changes(["title", "Aurel Hale"]));
  // The description still ends with its line break, and only the time may differ from what was
  // stored.
  expect(characterNow(device)).toMatchObject({
    ...SHARED,
    title: "Aurel Hale",
    summary: "Once.",
    cast: ["a"],
    updated: expect.any(String),
  });
  // The first edit on the other page starts from the simple record, so the new title and the two
  // unshown fields have to come along.
  characterDraft(device, "advanced").change(changes(["fields.lore.species", "Human"]));
  expect(characterNow(device)).toMatchObject({ title: "Aurel Hale", summary: "Once.", cast: ["a"] });
});

it("editing a quick character keeps their role and tags, and leaves out the placeholder description", () => {
  const row = {
    id: 9,
    name: "Tom",
    role: "Ferryman",
    tags: ["Original"],
    description: "A new story waiting to unfold.",
  };
  // The row is both in the device's list and handed to `edit`. It has no draft of its own, so the
  // draft is made from the row: `role` becomes the occupation in the sheet, and the stock
  // description becomes an empty text.
  const device = memoryStore({ "rerozora-draft": JSON.stringify({ characters: [row] }) });
  expect(characterDesk(device).edit(row)).toBe(true);
  expect(characterNow(device)).toMatchObject({
    ...{ title: "Tom", tags: ["Original"], description: "" },
    fields: { identity: { occupation: "Ferryman" } },
  });
});

// Runs once for each page. `as const` keeps the two names as literal types instead of plain
// strings.
it.each(["simple", "advanced"] as const)(
  "a saved character keeps all of its content after an edit and a save (%s)",
  async (method) => {
    // The payload is taken out of the draft because it is needed in two places: spread into the
    // saved content, and put back whole inside the stored draft.
    const { localPortrait: _, payload, ...draft } = AUREL;
    // Another app has added a tag to the saved character, but not to its draft.
    const tags = ["clerk", "harbour"];
    const image = "https://pictures.example/aurel";
    // `stars`, `voice_id` and `public_description` are in the saved content but not in the draft.
    // A save that built the content from the draft alone would drop them.
    const content = {
      ...{ ...payload, description: draft.description, appearance: draft.appearance_overview, image_url: image },
      ...{
        creation_mode: "advanced",
        fields: { ...draft.fields, public_description: draft.description, stars: { sign: "Libra" } },
        voice_id: "v7",
      },
    };
    const item = {
      ...{ item_type: "character", title: "Aurel", summary: "A clerk.", source_name: "Harbour tales", tags },
      ...{ content_rating: "SFW", visibility: "Private", canon_mode: "Canon" },
    };
    // The device's form of the same creation. It keeps the draft beside the payload, while the
    // account's form below has it inside. `starred_by` exists only here.
    const row = {
      ...{
        ...item,
        id: "server-1",
        name: "Aurel",
        description: "A clerk.",
        role: "",
        ownedByUser: true,
        status: "saved",
      },
      ...{
        payload: content,
        creatorDraft: { ...draft, payload },
        creatorMode: "advanced",
        creatorVersion: "unified-v1",
      },
      ...{ image, starred_by: 3 },
    };
    // The owner noted on the device is the same member that the fake backend reports as signed in.
    const device = memoryStore({ [OWNER_KEY]: "member", "rerozora-draft": JSON.stringify({ characters: [row] }) });
    const saved = {
      ...item,
      id: "server-1",
      image_url: image,
      payload: { ...content, creatorDraft: row.creatorDraft },
    };
    const sent: Fields[] = [];
    // Only the three calls that this test needs, hence the cast. `saveCreation` records each
    // request and answers with the id and image it was given.
    const backend = {
      user: () => ({ id: "member" }),
      edge: async () => [saved],
      saveCreation: async (request: Fields) => {
        sent.push(request);
        return { id: request.id, image: request.image };
      },
    } as unknown as CharacterSave["backend"];

    // My Creations brings the account's version along.
    keepCharacter(device, readCreation("character", mapItem(saved)));
    expect(characterDesk(device).edit(storedCharacter(device, row) ?? {})).toBe(true);
    const edit = characterDraft(device, method);
    edit.change(changes(["title", "Aurel Hale"]));
    await saveCharacter({ backend, device, tab: memoryStore(), draft: edit, desk: characterDesk(device), method });
    // The title was edited, and the time and mode are not compared. Everything else in the draft
    // has to reach the request unchanged.
    const { title: __, updated: ___, mode: ____, ...same } = draft;
    // The draft began with one tag and the saved character with two. Both places in the request
    // must have `clerk` and `harbour`, so the later `tags` overrides the draft's own.
    expect(sent[0]).toMatchObject({
      ...{ id: "server-1", remote: true, name: "Aurel Hale", image, tags, source_name: "Harbour tales" },
      fields: { ...content, creatorDraft: { ...same, payload, tags } },
    });
    const { characters } = JSON.parse(device.read("rerozora-draft") ?? "");
    // A single row shows that the save updated the existing character instead of adding another,
    // and `starred_by` shows that the row was not rebuilt from the request.
    expect(characters).toMatchObject([{ name: "Aurel Hale", starred_by: 3, image, payload: content }]);
  },
);
