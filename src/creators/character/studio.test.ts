/*
 * Tests how saveToStory merges an edited character into a story that may have changed in the
 * meantime. Three versions meet in these tests: the draft as it was opened, the draft on the page
 * now, and the row in the story. storyWith plays the story's backend, visit supplies the opened
 * version and page supplies the current one, with records of what was saved. One test uses the
 * story model as well, to check that a save survives being overwritten by another device.
 */
import { describe, expect, it } from "vitest";
import { STUDIO_KEY } from "../../backend/transport/studio-visit";
import { memoryStore } from "../../kit/memory-store";
import { type Fields, recordsOf } from "../../kit/read";
import { fakeService } from "../../rp-chat-v2/model/fake-service";
import { testBackend, testModel } from "../../rp-chat-v2/model/test-model";
import { withSaveName } from "../../service/save-names";
import { saveToStory } from "./studio";

/**
 * Taken from the function's own signature, so that it follows when the parameter changes.
 */
type StoryBackend = Parameters<typeof saveToStory>[0];

/**
 * A story with Wren first and the given row second, which is why the tests look at the second
 * character. `saved` collects the documents by doc_type, and stays empty when nothing was sent.
 */
function storyWith(row: Fields) {
  const saved: Record<string, Fields> = {};
  let isLost = false;
  const state = {
    world_bible: { characters: [{ id: "other", name: "Wren" }, row], locations: [1] },
    scene: { mood: "calm" },
  };
  const backend = {
    requireUser: async () => ({ id: "member" }),
    uploadImage: async (picture: string) => picture && "https://pictures.example/new.png",
    edge: async (_: string, action: string, { doc_type, payload }: Fields) => {
      // Saved documents are laid over the initial ones, so a second save in the same test reads
      // the result of the first.
      if (action === "get_rp_bundle") return { conversation: {}, state: { ...state, ...saved } };
      saved[String(doc_type)] = payload as Fields;
      // The document is stored before this check. A lost answer therefore means that the save did
      // happen and just the reply is missing, and it happens once per loseAnswer().
      if (!isLost) return { ok: true };
      isLost = false;
      throw new TypeError("Failed to fetch");
    },
  } as unknown as StoryBackend;
  const loseAnswer = () => {
    isLost = true;
  };
  return { backend, saved, loseAnswer };
}
/**
 * `opened` is the common starting point: what differs from it in the draft is the member's change,
 * what differs in the story is someone else's.
 */
const visit = (draft: Fields) => ({
  ...{ rpId: "r", characterId: "c1", wayBack: "" },
  opened: { draft, picture: "" },
});
/** What the studio's page holds when the member saves. */
function page(draft: Fields, picture = "") {
  // This `saved` holds the drafts added to My Drafts, unlike the one in storyWith, which holds the
  // story's documents.
  const [tab, device, saved] = [memoryStore(), memoryStore(), [] as Fields[]];
  const desk = {
    picture: () => picture,
    // After this, picture() returns the uploaded address instead of the original data.
    noteAddress(address: string) {
      picture = address;
      return () => {};
    },
    addDraft: (other: Fields, face: string) => saved.push({ ...other, face }) > 0,
  };
  return { draft, desk, tab, device, saved };
}
/**
 * The tests spread this object, which is shallow: a draft that gives its own `fields` replaces
 * them whole and has to repeat what should count as unchanged.
 */
const MIRA = { id: "c1", title: "Mira", description: "A keeper.", fields: { lore: { species: "elf" } } };

it("saving a story's character changes only what the member has changed", async () => {
  const row = {
    ...{ id: "c1", name: "Mira of the Isles", notes: "Met in chapter two.", image_url: "https://a.example/old.png" },
    character_profile: { lore: { species: "half-elf", powers: "tides" } },
  };
  const { backend, saved } = storyWith(row);
  // The species is "elf" as when it was opened, so the story's "half-elf" stays. Just the weakness
  // is new and gets added.
  const draft = { ...MIRA, updated: "later", fields: { lore: { species: "elf", weaknesses: "salt" } } };
  await saveToStory(backend, visit(MIRA), page(draft));
  // toEqual also proves that the scene wasn't saved, since there was no new picture.
  expect(saved).toEqual({
    world_bible: {
      last_saves: expect.any(String),
      locations: [1],
      characters: [
        { id: "other", name: "Wren" },
        {
          ...row,
          authorship: "manual",
          character_profile: { fields: { lore: { species: "half-elf", powers: "tides", weaknesses: "salt" } } },
        },
      ],
    },
  });
});

it("a character without an id in the story is found by name, and saved with the id that their portrait has", async () => {
  const { backend, saved } = storyWith({ name: "Mira" });
  await saveToStory(backend, visit(MIRA), page({ ...MIRA, description: "A smuggler." }));
  // The row had no id, so "c1" comes from the visit.
  expect(saved.world_bible).toMatchObject({
    characters: [{ name: "Wren" }, { id: "c1", name: "Mira", description: "A smuggler." }],
  });
});

it.each([
  ["Keeps the lamp, and a whole evening's words.", "Keeps the lamp, and a whole evening's words."],
  ["A keeper.", "A smuggler."],
])(
  "the story's own notes stay after a new description, but a copy of the old description doesn't: %s",
  async (notes, after) => {
    const { backend, saved } = storyWith({
      id: "c1",
      name: "Mira",
      notes,
      description: "A keeper.",
      character_profile: {},
    });
    // The description changes from "A keeper." to "A smuggler.". Notes equal to the old text
    // follow it, other notes stay as they are.
    await saveToStory(backend, visit(MIRA), page({ ...MIRA, description: "A smuggler." }));
    // The empty object matches any first character, so just the second one is checked.
    expect(saved.world_bible?.characters).toMatchObject([{}, { description: "A smuggler.", notes: after }]);
  },
);

it("a renamed character keeps the former name as an alias", async () => {
  const { backend, saved } = storyWith({ id: "c1", name: "Mira", aliases: ["The Keeper"], character_profile: {} });
  await saveToStory(backend, visit(MIRA), page({ ...MIRA, title: "Miranda" }));
  expect(saved.world_bible?.characters).toMatchObject([{}, { name: "Miranda", aliases: ["The Keeper", "Mira"] }]);
  // The row is already called Miranda by now. "wren" clashes with Wren, so capitals make no
  // difference to the comparison.
  const taken = saveToStory(backend, visit(MIRA), page({ ...MIRA, title: "wren" }));
  await expect(taken).rejects.toThrow("That character already exists");
});

it("a new description and a new picture reach every place where the story shows them", async () => {
  // The row has neither id nor name, so it can be found just by its stable_key.
  const { backend, saved } = storyWith({ stable_key: "c1", character_profile: {} });
  await saveToStory(backend, visit(MIRA), page({ ...MIRA, description: "A smuggler." }, "data:…"));
  expect(saved.world_bible?.characters).toMatchObject([
    { id: "other" },
    { description: "A smuggler.", character_profile: { description: "A smuggler." } },
  ]);
  expect(saved.scene).toMatchObject({ mood: "calm", portraits: { c1: "https://pictures.example/new.png" } });

  // Neither the id nor a name leads to c1 here, so the save must fail before anything is sent.
  const gone = storyWith({ id: "c2" });
  await expect(saveToStory(gone.backend, visit(MIRA), page(MIRA))).rejects.toThrow("no longer");
  expect(gone.saved).toEqual({});
});

it("the story's next page saves a character again that another device has overwritten at the same moment", async () => {
  const rpId = "11111111-1111-4111-8111-111111111111";
  const characters = [
    { name: "Mira", character_profile: {} },
    { id: "c2", name: "Odo" },
  ];
  const { edge, stored } = fakeService({ world_bible: { characters }, scene: { mood: "calm" } });
  const backend = { ...testBackend("member", { edge, rpc: async () => null }), uploadImage: async () => "https://new" };
  // Copied before the save, so that the other device can start from the same state as this one.
  const before = structuredClone(stored.state);
  const other = structuredClone(before.world_bible ?? {});
  Object.assign(recordsOf(other.characters)[1] ?? {}, { notes: "Hums." });

  const here = page({ ...MIRA, title: "Miranda" }, "data:…");
  await saveToStory(backend as unknown as StoryBackend, { ...visit(MIRA), rpId, characterId: "cast-0" }, here);
  // The other device's documents replace the stored ones whole. They still say Mira and have no
  // portrait, so this member's save is gone from the service until the story saves again.
  stored.state.world_bible = withSaveName(other, before.world_bible ?? {});
  stored.state.scene = withSaveName({ mood: "tense" }, before.scene ?? {});
  // The model gets the same device store that saveToStory used, the one link between the two pages
  // in this test.
  const story = await testModel(backend, rpId, { device: here.device }).init();
  await story.save();
  expect(stored.state).toMatchObject({
    world_bible: {
      characters: [
        { name: "Miranda", aliases: ["Mira"] },
        { name: "Odo", notes: "Hums." },
      ],
    },
    scene: { mood: "tense", portraits: { "cast-0": "https://new" } },
  });
});

describe("changes that another device has made to the character since it was opened", () => {
  const row = (more: Fields) => ({ id: "c1", name: "Mira", ...more });
  const sheet = (lore: Fields, description = "A keeper.") => ({ description, fields: { lore } });

  it("are kept together with the changes made here", async () => {
    // The story has a new species and description, the page a new title and power. No value was
    // changed on both sides, so the result holds all four.
    const { backend, saved } = storyWith(row({ character_profile: sheet({ species: "half-elf" }, "A smuggler.") }));
    const here = page({ ...MIRA, title: "Miranda", fields: { lore: { species: "elf", powers: "tides" } } });
    // The answer is false when no version had to go to My Drafts.
    expect(await saveToStory(backend, visit(MIRA), here)).toBe(false);
    expect(saved.world_bible?.characters).toMatchObject([
      {},
      { name: "Miranda", character_profile: sheet({ species: "half-elf", powers: "tides" }, "A smuggler.") },
    ]);
    expect(here.saved).toEqual([]);
  });

  it("go to My Drafts when both have changed the same words, or the picture", async () => {
    const theirs = row({
      character_profile: sheet({ species: "half-elf" }),
      image_url: "https://a.example/theirs.png",
    });
    const { backend, saved } = storyWith(theirs);
    // Both sides changed the species from "elf": the story to "half-elf", the page to "dwarf". The
    // member's "dwarf" wins in the story, and the other version becomes a draft with its own
    // picture.
    const here = page({ ...MIRA, fields: { lore: { species: "dwarf" } } }, "data:…");
    expect(await saveToStory(backend, visit(MIRA), here)).toBe(true);
    expect(saved.world_bible?.characters).toMatchObject([{}, { character_profile: sheet({ species: "dwarf" }) }]);
    expect(here.saved).toMatchObject([
      { title: "Mira", fields: { lore: { species: "half-elf" } }, face: "https://a.example/theirs.png" },
    ]);
  });

  it("aren't confused with the member's own save if its answer was lost", async () => {
    const { backend, saved, loseAnswer } = storyWith(row({ character_profile: sheet({ species: "elf" }) }));
    const here = page({ ...MIRA, fields: { lore: { species: "dwarf" } } });
    loseAnswer();
    await expect(saveToStory(backend, visit(MIRA), here)).rejects.toThrow("did not confirm");
    // The tab's store holds what was sent, even though the save was rejected.
    const { sent } = JSON.parse(here.tab.read(STUDIO_KEY) ?? "{}");
    // The story now says "dwarf" while the draft was opened with "elf". Passing `sent` along shows
    // that "dwarf" was the member's own, so "orc" replaces it and no draft is made.
    const again = { ...here, draft: { ...MIRA, fields: { lore: { species: "orc" } } } };
    await saveToStory(backend, { ...visit(MIRA), sent }, again);
    expect(saved.world_bible?.characters).toMatchObject([{}, { character_profile: sheet({ species: "orc" }) }]);
    expect(here.saved).toEqual([]);
  });
});
