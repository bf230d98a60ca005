import { expect, it } from "vitest";
import type { Fields } from "../../kit/read";
import { saveToStory } from "./studio";

type StoryBackend = Parameters<typeof saveToStory>[0];

function storyWith(row: Fields) {
  const saved: Record<string, Fields> = {};
  const state = {
    world_bible: { characters: [{ id: "other", name: "Wren" }, row], locations: [1] },
    scene: { mood: "calm" },
  };
  const backend = {
    requireUser: async () => ({ id: "member" }),
    uploadImage: async (picture: string) => picture && "https://pictures.example/new.png",
    edge: async (_: string, action: string, { doc_type, payload }: Fields) => {
      if (action === "get_rp_bundle") return { conversation: {}, state };
      saved[String(doc_type)] = payload as Fields;
      return { ok: true };
    },
  } as unknown as StoryBackend;
  return { backend, saved };
}
const visit = (draft: Fields) => ({
  ...{ rpId: "r", characterId: "c1", wayBack: "" },
  opened: { draft, picture: "" },
});
const MIRA = { id: "c1", title: "Mira", description: "A keeper.", fields: { lore: { species: "elf" } } };

it("a story's character changes in what was changed, and everything else stays as the story has it", async () => {
  const row = {
    ...{ id: "c1", name: "Mira of the Isles", notes: "Met in chapter two.", image_url: "https://a.example/old.png" },
    character_profile: { lore: { species: "half-elf", powers: "tides" } },
  };
  const { backend, saved } = storyWith(row);
  const draft = { ...MIRA, updated: "later", fields: { lore: { species: "elf", weaknesses: "salt" } } };
  await saveToStory(backend, visit(MIRA), { draft, picture: "" });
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

it.each([
  ["Keeps the lamp, and a whole evening's words.", "Keeps the lamp, and a whole evening's words."],
  ["A keeper.", "A smuggler."],
])("notes of the story's own outlast a new description, a copy of the old one doesn't: %s", async (notes, after) => {
  const { backend, saved } = storyWith({
    id: "c1",
    name: "Mira",
    notes,
    description: "A keeper.",
    character_profile: {},
  });
  await saveToStory(backend, visit(MIRA), { draft: { ...MIRA, description: "A smuggler." }, picture: "" });
  expect(saved.world_bible?.characters).toMatchObject([{}, { description: "A smuggler.", notes: after }]);
});

it("whoever is renamed stays known by their former name", async () => {
  const { backend, saved } = storyWith({ id: "c1", name: "Mira", aliases: ["The Keeper"], character_profile: {} });
  await saveToStory(backend, visit(MIRA), { draft: { ...MIRA, title: "Miranda" }, picture: "" });
  expect(saved.world_bible?.characters).toMatchObject([{}, { name: "Miranda", aliases: ["The Keeper", "Mira"] }]);
  const taken = saveToStory(backend, visit(MIRA), { draft: { ...MIRA, title: "wren" }, picture: "" });
  await expect(taken).rejects.toThrow("That character already exists");
});

it("a new description and a new picture reach every place where the story shows them", async () => {
  const { backend, saved } = storyWith({ stable_key: "c1", character_profile: {} });
  await saveToStory(backend, visit(MIRA), { draft: { ...MIRA, description: "A smuggler." }, picture: "data:…" });
  expect(saved.world_bible?.characters).toMatchObject([
    { id: "other" },
    { description: "A smuggler.", character_profile: { description: "A smuggler." } },
  ]);
  expect(saved.scene).toEqual({ mood: "calm", portraits: { c1: "https://pictures.example/new.png" } });

  const gone = storyWith({ id: "c2" });
  await expect(saveToStory(gone.backend, visit(MIRA), { draft: MIRA, picture: "" })).rejects.toThrow("no longer");
  expect(gone.saved).toEqual({});
});
