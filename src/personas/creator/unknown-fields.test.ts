/*
 * Saves drafts on an in-memory device against a stubbed backend, and checks that fields survive
 * the save whether or not a form knows them. `saved` runs the save and returns both what the
 * device stored and what was sent to the account. A change must be entered in the draft before
 * that call. The last test doesn't save, and looks only at where an older stored draft is moved.
 */
import { expect, it } from "vitest";
import { OWNER_KEY } from "../../backend/transport/account-data";
import { PERSONAS_KEY } from "../../device/personas";
import { memoryStore } from "../../kit/memory-store";
import type { Fields } from "../../kit/read";
import { findDraft, listDrafts, moveOlderEdit } from "./drafts";
import { type SaveTools, savePersona } from "./save";

/** A persona as older steps have stored it, each with its own field names. */
const MIRA = {
  ...{ id: "p1", name: "Mira", description: "A keeper of lamps.", tags: ["Original"], traits: [], role: "companion" },
  ...{ gender: "female", age: "31", age_text: "31", pronouns: "she/her", occupation: "Keeper", style: "Plain" },
  ...{ appearance: "Tall.", backstory: "B".repeat(500), notes: "She hums.", preferences: "Slow burn", portrait: 1 },
  ...{
    image: "https://pictures.example/mira",
    favorite: true,
    creationMode: "advanced",
    created: "2024-03-01T10:00:00Z",
  },
  ...{
    lastUsed: "2024-05-01T10:00:00Z",
    recentRps: [{ title: "Ferry", updated: "2024-05-01T10:00:00Z" }],
    motto: "Wait.",
  },
  profile: {
    identity: { full_name: "Mira Vane", age: "31", gender: "Non-binary", aliases: "Lamp", birthday: "12 October" },
    appearance: { height: "tall", scars: "one" },
    personality_profile: { traits: ["Kind", "Slow to anger"], fears: "Deep water" },
    preferences: { likes: "Rain" },
    relationships: { family: { sister: "Ana" } },
    life_history: { background: `${"B".repeat(500)} And then the flood came.`, secrets: "She sank the ferry." },
    current_life: { goals: ["Sleep", "Leave"] },
    rp_behavior: { accent: "Northern" },
    knowledge_skills: { talents: "Knots" },
    lore: { species: "Human" },
    continuity: { immutable_facts: "She can't swim." },
    homeland: { river: "Ister" },
  },
};

function deviceWith(persona: Fields, draft?: Fields) {
  return memoryStore({
    [OWNER_KEY]: "member",
    [PERSONAS_KEY]: JSON.stringify({ personas: [persona], defaultId: persona.id, recent: [persona.id] }),
    ...(draft && { "rerozora-persona-creator-v2": JSON.stringify(draft) }),
  });
}

/**
 * `account` is what the backend lists as already saved. The stored persona is read from the end of
 * the list, where a new one is expected to stand behind the one the device began with.
 */
async function saved(device: ReturnType<typeof memoryStore>, id: string, account: readonly Fields[] = []) {
  const sent: Fields[] = [];
  const backend = {
    user: () => ({ id: "member" }),
    edge: async () => ({ items: account }),
    uploadImage: async () => "https://pictures.example/new",
    saveCreation: async (request: Fields) => {
      sent.push(request);
      return { id: request.id ?? "new", image: request.image };
    },
  } as unknown as SaveTools["backend"];
  await savePersona({ backend, device, draft: findDraft(device, id), mode: "advanced", now: () => new Date(1000) });
  const { personas } = JSON.parse(device.read(PERSONAS_KEY) ?? "");
  return { persona: personas.at(-1), sent: sent[0]?.fields };
}

const changes = (...entered: [string, unknown][]) => new Map(entered);
const ROUTE = { mode: "advanced", step: 0 } as const;
/**
 * The record's `backstory` is only the first 500 characters of this text, and an edit is expected
 * to restore the whole.
 */
const WHOLE = MIRA.profile.life_history.background;

it("an edit keeps all other fields of a persona, even those that only one of the forms has", async () => {
  const device = deviceWith(MIRA);
  findDraft(device, "p1").enter(changes(["appearance", "Tall, and tired."]), ROUTE);
  const { persona, sent } = await saved(device, "p1");
  // Beyond the edited field and the backstory, the empty `traits` are expected to be filled from
  // the profile's personality group.
  const after = { ...MIRA, appearance: "Tall, and tired.", traits: ["Kind", "Slow to anger"], backstory: WHOLE };
  expect(persona).toMatchObject(after);
  expect(sent).toMatchObject({ profile: MIRA.profile, traits: after.traits, motto: "Wait.", notes: "She hums." });
  expect(sent).toMatchObject({ preferences: MIRA.preferences, favorite: true, created: MIRA.created });
});

it("an edit keeps what another app has changed in the account, and what is only on the device", async () => {
  const { notes: _, ...profile } = {
    ...{ ...MIRA, tags: ["Original", "sea"], voice: "Low" },
    profile: { lore: { species: "Selkie" } },
  };
  // The row's `notes` hold the description and the profile has none, so "She hums." can only come
  // from the device.
  const row = { id: "p1", name: "Mira Vane", notes: MIRA.description, image_url: "", profile };
  const device = deviceWith(MIRA);
  findDraft(device, "p1").enter(changes(["appearance", "Tall, and tired."]), ROUTE);
  const { persona, sent } = await saved(device, "p1", [row]);
  // The account's inner `profile` has only `lore`. Its species wins, while the other groups must
  // survive from the device, so the groups are merged rather than replaced as a whole.
  const after = {
    ...{ name: "Mira Vane", tags: profile.tags, voice: "Low", notes: "She hums.", appearance: "Tall, and tired." },
    ...{ image: MIRA.image, profile: { ...MIRA.profile, lore: { species: "Selkie" } } },
  };
  expect([sent, persona]).toMatchObject([after, after]);
});

it("a new persona is saved with everything in its draft, and no draft is left", async () => {
  // The fields taken out here go back in under other names, except the id. The age becomes 30, but
  // `age_text` and the profile still say 31, which is the age expected after the save.
  const { id: _, description, traits: __, notes, ...entered } = MIRA;
  const picture = "data:image/png;base64,AAAA";
  const data = {
    ...{ ...entered, shortDescription: description, personalityTraits: ["Brave"], additionalNotes: notes },
    ...{ age: "30", image: picture, image_url: picture, imageUrl: picture },
  };
  const device = deviceWith({ id: "other", name: "Odo" }, { mode: "advanced", step: 3, data });
  // Has to run before `findDraft`, so that the draft at the empty place already holds the stored
  // data and the new style is entered on top of it.
  moveOlderEdit(device);
  findDraft(device, "").enter(changes(["style", "Plain, and patched."]), ROUTE);
  const { persona } = await saved(device, "");
  // The entered trait wins over the two in the profile, which keeps its own.
  expect(persona).toMatchObject({
    ...{ description, notes, traits: ["Brave"], age: "31", style: "Plain, and patched.", motto: "Wait." },
    ...{ image: "https://pictures.example/new", profile: MIRA.profile },
  });
  expect(listDrafts(device)).toEqual([]);
});

it("an edit that was stored as the draft of a new persona gets its own place", () => {
  // A full copy of the record in which only the style and the species differ. The empty
  // `personalityTraits` and `additionalNotes` must not count as changes.
  const copy = {
    ...{
      ...MIRA,
      shortDescription: MIRA.description,
      personalityTraits: [],
      additionalNotes: "",
      imageUrl: MIRA.image,
    },
    ...{ style: "Patched.", profile: { ...MIRA.profile, lore: { species: "Selkie" } } },
  };
  const device = deviceWith(MIRA, { mode: "simple", step: 2, data: copy, personaId: "p1" });
  // This edit exists before the move, so the result must hold both: the style and species from the
  // copy, and the appearance from here.
  findDraft(device, "p1").enter(changes(["appearance", "Tall, and tired."]), ROUTE);
  moveOlderEdit(device);
  expect(listDrafts(device).map(({ place, now }) => [place, now().data])).toEqual([
    ["p1", { style: "Patched.", appearance: "Tall, and tired.", profile: { lore: { species: "Selkie" } } }],
  ]);
  const newDraft = findDraft(device, "");
  newDraft.enter(changes(["name", "Bruno"]), ROUTE);
  expect(newDraft.data()).toEqual({ name: "Bruno" });

  // When the persona is gone from the device, the edit becomes the draft of a new one.
  const left = deviceWith({ id: "other", name: "Odo" }, { mode: "simple", step: 2, data: copy, personaId: "p1" });
  moveOlderEdit(left);
  // With no saved persona to compare with, the unchanged name has to come along too.
  expect(findDraft(left, "").data()).toMatchObject({ name: "Mira", style: "Patched." });
});
