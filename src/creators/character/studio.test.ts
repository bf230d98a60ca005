import { describe, expect, it } from "vitest";
import { STUDIO_KEY } from "../../backend/transport/studio-visit";
import { memoryStore } from "../../kit/memory-store";
import type { Fields } from "../../kit/read";
import { saveToStory } from "./studio";

type StoryBackend = Parameters<typeof saveToStory>[0];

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
      if (action === "get_rp_bundle") return { conversation: {}, state: { ...state, ...saved } };
      saved[String(doc_type)] = payload as Fields;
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
const visit = (draft: Fields) => ({
  ...{ rpId: "r", characterId: "c1", wayBack: "" },
  opened: { draft, picture: "" },
});
/** What the studio's page holds when the member saves. */
function page(draft: Fields, picture = "") {
  const [tab, aside] = [memoryStore(), [] as Fields[]];
  const desk = {
    picture: () => picture,
    noteAddress(address: string) {
      picture = address;
      return () => {};
    },
    addDraft: (other: Fields, face: string) => aside.push({ ...other, face }) > 0,
  };
  return { draft, desk, tab, aside };
}
const MIRA = { id: "c1", title: "Mira", description: "A keeper.", fields: { lore: { species: "elf" } } };

it("saving a story's character changes only what the member has changed", async () => {
  const row = {
    ...{ id: "c1", name: "Mira of the Isles", notes: "Met in chapter two.", image_url: "https://a.example/old.png" },
    character_profile: { lore: { species: "half-elf", powers: "tides" } },
  };
  const { backend, saved } = storyWith(row);
  const draft = { ...MIRA, updated: "later", fields: { lore: { species: "elf", weaknesses: "salt" } } };
  await saveToStory(backend, visit(MIRA), page(draft));
  expect(saved).toEqual({
    world_bible: {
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
    await saveToStory(backend, visit(MIRA), page({ ...MIRA, description: "A smuggler." }));
    expect(saved.world_bible?.characters).toMatchObject([{}, { description: "A smuggler.", notes: after }]);
  },
);

it("a renamed character keeps the former name as an alias", async () => {
  const { backend, saved } = storyWith({ id: "c1", name: "Mira", aliases: ["The Keeper"], character_profile: {} });
  await saveToStory(backend, visit(MIRA), page({ ...MIRA, title: "Miranda" }));
  expect(saved.world_bible?.characters).toMatchObject([{}, { name: "Miranda", aliases: ["The Keeper", "Mira"] }]);
  const taken = saveToStory(backend, visit(MIRA), page({ ...MIRA, title: "wren" }));
  await expect(taken).rejects.toThrow("That character already exists");
});

it("a new description and a new picture reach every place where the story shows them", async () => {
  const { backend, saved } = storyWith({ stable_key: "c1", character_profile: {} });
  await saveToStory(backend, visit(MIRA), page({ ...MIRA, description: "A smuggler." }, "data:…"));
  expect(saved.world_bible?.characters).toMatchObject([
    { id: "other" },
    { description: "A smuggler.", character_profile: { description: "A smuggler." } },
  ]);
  expect(saved.scene).toEqual({ mood: "calm", portraits: { c1: "https://pictures.example/new.png" } });

  const gone = storyWith({ id: "c2" });
  await expect(saveToStory(gone.backend, visit(MIRA), page(MIRA))).rejects.toThrow("no longer");
  expect(gone.saved).toEqual({});
});

describe("changes that another device has made to the character since it was opened", () => {
  const row = (more: Fields) => ({ id: "c1", name: "Mira", ...more });
  const sheet = (lore: Fields, description = "A keeper.") => ({ description, fields: { lore } });

  it("are kept together with the changes made here", async () => {
    const { backend, saved } = storyWith(row({ character_profile: sheet({ species: "half-elf" }, "A smuggler.") }));
    const here = page({ ...MIRA, title: "Miranda", fields: { lore: { species: "elf", powers: "tides" } } });
    expect(await saveToStory(backend, visit(MIRA), here)).toBe(false);
    expect(saved.world_bible?.characters).toMatchObject([
      {},
      { name: "Miranda", character_profile: sheet({ species: "half-elf", powers: "tides" }, "A smuggler.") },
    ]);
    expect(here.aside).toEqual([]);
  });

  it("go to My Drafts when both have changed the same words, or the picture", async () => {
    const theirs = row({
      character_profile: sheet({ species: "half-elf" }),
      image_url: "https://a.example/theirs.png",
    });
    const { backend, saved } = storyWith(theirs);
    const here = page({ ...MIRA, fields: { lore: { species: "dwarf" } } }, "data:…");
    expect(await saveToStory(backend, visit(MIRA), here)).toBe(true);
    expect(saved.world_bible?.characters).toMatchObject([{}, { character_profile: sheet({ species: "dwarf" }) }]);
    expect(here.aside).toMatchObject([
      { title: "Mira", fields: { lore: { species: "half-elf" } }, face: "https://a.example/theirs.png" },
    ]);
  });

  it("aren't confused with the member's own save if its answer was lost", async () => {
    const { backend, saved, loseAnswer } = storyWith(row({ character_profile: sheet({ species: "elf" }) }));
    const here = page({ ...MIRA, fields: { lore: { species: "dwarf" } } });
    loseAnswer();
    await expect(saveToStory(backend, visit(MIRA), here)).rejects.toThrow("did not confirm");
    const { sent } = JSON.parse(here.tab.read(STUDIO_KEY) ?? "{}");
    const again = { ...here, draft: { ...MIRA, fields: { lore: { species: "orc" } } } };
    await saveToStory(backend, { ...visit(MIRA), sent }, again);
    expect(saved.world_bible?.characters).toMatchObject([{}, { character_profile: sheet({ species: "orc" }) }]);
    expect(here.aside).toEqual([]);
  });
});
