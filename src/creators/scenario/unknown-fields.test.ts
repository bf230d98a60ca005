/*
 * Checks that a scenario keeps all its fields, also those that no form knows, through edits in the
 * simple and the advanced form, My Drafts, and a save to the account. Most tests put a scenario
 * into a memory store as JSON, change one field through `scenarioDraft` and read the result back.
 * `FERRY` is the scenario as a draft; `CONTENT` and `ITEM` hold it in the shape of the account.
 * Comparisons use `toMatchObject`, which lets extra object fields pass: they prove that something
 * was kept, not that nothing was added.
 */
import { expect, it } from "vitest";
import { storePendingDraft } from "../../backend/pending-drafts";
import { OWNER_KEY } from "../../backend/transport/account-data";
import { mapItem } from "../../backend/transport/records";
import { memoryStore } from "../../kit/memory-store";
import { type Fields, parseJson, recordOf } from "../../kit/read";
import { readCreation } from "../shared/account-creation";
import { SCENARIOS_KEY, scenarioDesk, scenarioDraft, separateScenarios, storedScenario } from "./draft";
import { advancedItem } from "./item";
import { keepScenario, type ScenarioSave, saveScenario } from "./save";

/**
 * The keys are spelled out here, so the tests fail if the code starts to look for drafts under
 * other ones.
 */
const SIMPLE_KEY = "rerozora.scenario.simple.current.v1";
const ADVANCED_KEY = "rerozora.scenario.advanced.current.v1";
/**
 * A fixed time in the past. An edit may set a new one, so the expectations leave `updatedAt` out
 * or accept any string.
 */
const UPDATED = "2024-05-01T10:00:00.000Z";

/**
 * Builds an entry as a stored profile has it, with a key such as
 * "scenario:history_backstory:manual". `more` adds fields that the creator doesn't know, like
 * `told_by` below.
 */
const profileEntry = (list: string, id: string, details: string, more: Fields = {}) => ({
  ...{ stable_key: `scenario:${list}:${id}`, details, source: "creator_manual", ...more },
  provenance: { source: "manual_creator", urls: [] },
});

/** With a value of every kind that the steps store. Cato has no sheet on this device. */
const FERRY = {
  ...{
    id: "local-1",
    title: "The last ferry",
    summary: "A town waits.",
    premise: "Nobody leaves.",
    source: "Original",
  },
  ...{ genre: "Mystery", tone: "Custom", customTone: "Wry", visibility: "Unlisted", canon: "Selective Canon" },
  ...{ rating: "SFW", tags: ["harbour", "Fog"], updatedAt: UPDATED, mood: "grey" },
  carry: { cast: ["ana", "cato"], opening: "A bell rings.", extras: { chapter: 2 } },
  castSetup: {
    ...{ leadId: "ana", secondaryIds: ["cato"], roles: { ana: "Pilot", gone: "Smuggler" }, summary: "Old debts." },
    relationships: [
      {
        ...{ id: "relation-1", a: "ana", b: "cato", type: "Family", status: "Estranged", dynamics: "Curt." },
        ...{ history: "One house.", aView: "He left.", bView: "She stayed.", visibility: "limited", knownBy: ["ana"] },
        notes: "Siblings.",
      },
    ],
  },
  worldSetup: {
    ...{
      history_backstory: "The flood.",
      current_state: "Low tide.",
      physical_continuity: "One pier.",
      climate: "Wet",
    },
    locations: [
      {
        ...{ id: "manual-1", name: "Pier", details: "Rotten.", placeType: "Workplace", district: "North" },
        ...{ access: "Open to visitors", ownerId: "cato", associatedCharacterIds: ["ana"], interior: "A hut." },
        ...{ storyUse: "It all begins here.", title: "The pier", notes: "Ask the pilots.", description: "Wood." },
      },
    ],
    groups_factions: [{ id: "manual-2", name: "Pilots", details: "Few.", linkedCharacterIds: ["ana"] }],
    important_objects: [
      { id: "manual-3", name: "Bell", details: "Cracked.", linkedCharacterIds: [] },
      { id: "manual-5", name: "Rope", details: "", notes: [{ by: "Ana", text: "Wet." }] },
    ],
    world_rules: [{ id: "manual-4", name: "Tides", details: "They wait for nobody." }],
  },
  timelineSetup: {
    ...{ startingDateMode: "fictional", realDate: "1920-03-01", realTime: "06:00" },
    ...{ fictionalDate: "Third of Mist", fictionalTime: "Dawn", moon: "new" },
    events: [
      {
        ...{ id: "event-1", when: "Long ago", title: "The flood", details: "Half the town.", impact: "No trade." },
        ...{ milestone: true, linkedCharacterIds: ["ana"], eventDateMode: "relative", realDate: "", realTime: "" },
        ...{ fictionalDate: "First of Rain", fictionalTime: "Noon", relativeAmount: 3, relativeUnit: "years" },
        ...{ knownPlaceId: "manual-1", knowledgeType: "fact", knowledgeScope: "all_cast", knowledgeCharacterIds: [] },
        ...{ name: "Year of the flood", text: "From the chronicle." },
      },
    ],
    hooks: [{ id: "hook-1", title: "The letter", details: "Unopened.", linkedCharacterIds: ["cato"], text: "Red." }],
  },
  sceneSetup: {
    ...{ locationId: "manual-1", customLocation: "A boat", customDetail: "Leaking.", presentCast: ["ana"] },
    ...{ positions: { ana: "At the rail", cato: "Below" }, situation: "Fog.", opening: "A bell rings." },
    rules: [{ id: "rule-1", text: "Nobody swims.", origin: "legend", title: "Water" }],
  },
  reviewSetup: {
    secrets: [
      {
        ...{ id: "secret-1", title: "The hull", details: "He holed it.", kind: "suspicion", knownBy: ["ana"] },
        ...{ reveal: "When the boat sinks.", chapter: 3 },
      },
    ],
    continuityNotes: "The bell stays cracked.",
  },
  profile: {
    key_characters: [
      { id: "ana", name: "Ana", role: "Pilot", voice: "Low" },
      { id: "cato", name: "Cato", role: "" },
    ],
    history_backstory: [profileEntry("history_backstory", "manual", "The flood.", { told_by: "A chronicle" })],
    weather_lore: [{ details: "Fog means news." }],
    starting_scene: { date_or_era: "Third of Mist", time: "Dawn", location: "Pier", light: "lamp" },
  },
};

/**
 * A missing key reads as null instead of making `JSON.parse` throw, so the comparison that follows
 * reports it.
 */
const read = (device: ReturnType<typeof memoryStore>, key: string) => JSON.parse(device.read(key) ?? "null");
/**
 * Pairs of a path and its new value, in the form that `change` takes. A path can lead into a part,
 * as in "carry.opening".
 */
const changes = (...entered: [string, unknown][]) => new Map(entered);

it("editing one word in either form keeps everything else of a scenario, and so does My Drafts", () => {
  const device = memoryStore({ [ADVANCED_KEY]: JSON.stringify(FERRY) });
  scenarioDraft(device, "advanced").change(changes(["premise", "Nobody may leave."]));
  // Takes `updatedAt` out of the expected draft and sets `profile` apart, which gets its own
  // comparison below.
  const { profile, updatedAt: _, ...after } = { ...FERRY, premise: "Nobody may leave." };
  expect(read(device, ADVANCED_KEY)).toMatchObject(after);
  expect(read(device, ADVANCED_KEY).profile).toMatchObject(profile);

  // The simple form has to pick up the scenario that the advanced form has just written, although
  // it has few of its fields.
  scenarioDraft(device, "simple").change(changes(["title", "The very last ferry"]));
  const desk = scenarioDesk(device);
  // The array's items run in order: keep a copy, leave the current scenario, then open the first
  // draft of the list. `savedDrafts` is read after the first two have run. With no draft there,
  // `open` would get null and the comparison at the end would fail.
  expect([desk.saveCopy(), desk.open(null), desk.open(desk.savedDrafts()[0]?.draft ?? null)]).toEqual([
    true,
    true,
    true,
  ]);
  scenarioDraft(device, "advanced").change(changes(["genre", "Drama"]));
  // Has one change from each stage: the premise from the first edit, the title from the simple
  // form and the genre from the last edit. Losing any step on the way would show here.
  expect(read(device, ADVANCED_KEY)).toMatchObject({ ...after, title: "The very last ferry", genre: "Drama" });
});

// The short shape has `opening` and `cast` at the top, where the full one has them in `carry`.
// `extras` and `mood` stand for fields without an input in the simple form.
it("a draft with only a few lines keeps the fields that its form doesn't have", () => {
  const simple = {
    ...{ id: "local-2", title: "Fog", description: "A town waits.", opening: "A bell.", rating: "NSFW", cast: ["ana"] },
    ...{ extras: { chapter: 2 }, updatedAt: UPDATED, mood: "grey" },
  };
  const device = memoryStore({ [SIMPLE_KEY]: JSON.stringify(simple) });
  scenarioDraft(device, "simple").change(changes(["title", "Thick fog"]));
  expect(read(device, SIMPLE_KEY)).toMatchObject({ ...simple, title: "Thick fog", updatedAt: expect.any(String) });

  // Older versions kept a whole scenario here when it was edited in the simple form.
  const { summary, carry, updatedAt: _, ...whole } = FERRY;
  // Puts the names of the short shape beside the full scenario: `description` repeats the summary,
  // while `opening` and `cast` repeat what is in `carry`.
  const lines = { ...FERRY, description: summary, opening: carry.opening, cast: carry.cast };
  const edited = memoryStore({ [SIMPLE_KEY]: JSON.stringify(lines) });
  scenarioDraft(edited, "simple").change(changes(["summary", "A town has waited."]));
  // Reads through the other form on the same device, so the full parts must have come across from
  // the simple key along with the edited summary.
  expect(scenarioDraft(edited, "advanced").now()).toMatchObject({ ...whole, carry, summary: "A town has waited." });
});

// With `id: null` there is no id to tell two scenarios apart by, and these also share their
// summary and time. Only the title differs.
it("two scenarios without an id stay apart, and can be saved", async () => {
  const begun = (title: string) => JSON.stringify({ id: null, title, summary: "A town waits.", updatedAt: UPDATED });
  const device = memoryStore({ [OWNER_KEY]: "member", [SIMPLE_KEY]: begun("Ferry") });
  // Has just the methods that these saves need, hence the cast through `unknown`. Each save is
  // answered with the same new id.
  const backend = {
    user: () => ({ id: "member" }),
    edge: async () => [],
    saveCreation: async () => ({ id: "server-1", image: "" }),
  } as unknown as ScenarioSave["backend"];
  // The same scenario again under the advanced key, with a premise that the simple one lacks.
  const inBothForms = {
    [ADVANCED_KEY]: JSON.stringify({ ...recordOf(parseJson(begun("Ferry"))), premise: "Nobody leaves." }),
  };
  // Saves once with the simple form alone and once with both forms filled. There is no `expect` in
  // the loop: a rejected save fails the test. Each round works on a copy of the store, so `device`
  // still holds the unsaved "Ferry" for the second half.
  for (const steps of [{}, inBothForms]) {
    const tried = memoryStore({ ...device.all(), ...steps });
    const [draft, desk] = [scenarioDraft(tried, "simple"), scenarioDesk(tried)];
    await saveScenario({ backend, device: tried, tab: memoryStore(), draft, desk, form: "simple" });
  }

  // "Train" arrives as a pending draft for the key that "Ferry" already occupies. If the two were
  // taken for one scenario, a title would be missing from the list below.
  storePendingDraft(device, SIMPLE_KEY, { [SIMPLE_KEY]: begun("Train") });
  separateScenarios(device, "simple");
  scenarioDesk(device).open(null);
  const aside = scenarioDesk(device).savedDrafts();
  expect(aside.map((each) => each.draft.title)).toEqual(["Ferry", "Train"]);
});

it("a scenario without an id is kept in My Drafts even if the device has room for its picture only once", () => {
  // The picture has 5022 characters: 22 before the comma and with it, then 5000. Two of them make
  // 10044, more than the 9000 that the store is given, so keeping the draft can't depend on having
  // the picture there twice.
  const picture = `data:image/png;base64,${"A".repeat(5000)}`;
  const begun = JSON.stringify({ id: null, title: "Ferry", summary: "A town waits.", updatedAt: UPDATED });
  const device = memoryStore({ [SIMPLE_KEY]: begun, "rerozora.creator.picture.scenario": picture }, 9000);
  expect(scenarioDesk(device).open(null)).toBe(true);
  expect(scenarioDesk(device).savedDrafts()).toMatchObject([{ draft: { title: "Ferry" }, picture }]);
});

// The same text has two places, `carry.opening` and `sceneSetup.opening`. This runs once for each
// form, since both must keep the two in step.
it.each(["simple", "advanced"] as const)(
  "an opening message from the fifth step stays until it is emptied (%s)",
  (form) => {
    // Starts with the carried opening empty and the scene's still filled.
    const device = memoryStore({
      [ADVANCED_KEY]: JSON.stringify({ ...FERRY, carry: { ...FERRY.carry, opening: "" } }),
    });
    const draft = scenarioDraft(device, form);
    // An edit of another field must not lose the scene's text; it shows up in `carry` as well.
    draft.change(changes(["title", "The very last ferry"]));
    expect(draft.now()).toMatchObject({ carry: { opening: "A bell rings." }, sceneSetup: FERRY.sceneSetup });
    // Emptying it must reach both places. If the scene kept its text, the opening would come back
    // on the next read, as it did above.
    draft.change(changes(["carry.opening", ""]));
    expect(draft.now()).toMatchObject({ carry: { opening: "" }, sceneSetup: { opening: "" } });
  },
);

it("a field that was emptied stays empty, even when the profile still has its text", () => {
  const device = memoryStore({ [ADVANCED_KEY]: JSON.stringify(FERRY) });
  const draft = scenarioDraft(device, "advanced");
  // One field of each kind: a text, an id and a list. The profile of `FERRY` still has a text for
  // the first and a location name for the second.
  draft.change(
    changes(["worldSetup.history_backstory", ""], ["sceneSetup.locationId", ""], ["worldSetup.locations", []]),
  );
  // A new `scenarioDraft` reads from the device, so this tests what was stored. The profile must
  // be emptied along with the fields, because `readWorldSetup` takes a text from there when its
  // own is empty. What wasn't touched stays, like `light`.
  expect(scenarioDraft(device, "advanced").now()).toMatchObject({
    worldSetup: { history_backstory: "", current_state: "Low tide.", locations: [] },
    sceneSetup: { locationId: "", customLocation: "A boat" },
    profile: { history_backstory: [], locations: [], starting_scene: { location: "", light: "lamp" } },
  });

  // A scenario without these parts takes them from its profile.
  const { worldSetup: _, castSetup, ...elsewhere } = FERRY;
  // The profile has the relationships under another name, `pairs`.
  const relationship_setup = { summary: castSetup.summary, pairs: castSetup.relationships };
  const profile = { ...FERRY.profile, relationship_setup };
  const older = memoryStore({ [ADVANCED_KEY]: JSON.stringify({ ...elsewhere, profile }) });
  // The edit has nothing to do with the world or the cast, yet both parts must be written out in
  // full from the profile.
  scenarioDraft(older, "advanced").change(changes(["genre", "Drama"]));
  expect(read(older, ADVANCED_KEY)).toMatchObject({
    worldSetup: { history_backstory: "The flood." },
    castSetup: { summary: "Old debts.", relationships: castSetup.relationships },
    profile: { relationship_setup },
  });
});

const IMAGE = "https://pictures.example/ferry";
/**
 * What the account stores as the payload. The parts have names such as `cast_setup`, `chapter`
 * from the carried extras is at the top level, and the tone is "Wry" because the draft's own tone
 * is "Custom". `pace`, `theme_song` and `legends` have no counterpart in `FERRY`.
 */
const CONTENT = {
  ...{ ...FERRY.carry.extras, premise: FERRY.premise, tone_genre: { genre: "Mystery", tone: "Wry", pace: "slow" } },
  ...{
    opening_message: FERRY.carry.opening,
    cast_character_ids: FERRY.carry.cast,
    character_references_version: 2,
  },
  ...{ cast_setup: FERRY.castSetup, world_setup: FERRY.worldSetup, timeline_setup: FERRY.timelineSetup },
  ...{ scene_setup: FERRY.sceneSetup, review_setup: FERRY.reviewSetup, image_url: IMAGE, theme_song: "Low" },
  profile: { weather_lore: FERRY.profile.weather_lore, legends: ["The ninth ferry"] },
};
/**
 * The fields beside the payload, under the account's names: `canon_mode` for the draft's `canon`,
 * `content_rating` for its `rating` and `source_name` for its `source`.
 */
const ITEM = {
  ...{ item_type: "scenario", title: FERRY.title, summary: FERRY.summary, visibility: "Private", tags: FERRY.tags },
  ...{ content_rating: "SFW", canon_mode: FERRY.canon, source_name: "Original" },
};

// Three versions of one scenario meet here: the row on the device, the account's item and the
// draft inside both. Where they differ, the account's values must win over the draft's, and the
// edit must win over all of them.
it.each(["simple", "advanced"] as const)(
  "a saved scenario keeps all of its content after an edit and a save (%s)",
  async (form) => {
    // Another app has changed these in the saved scenario, but not in its draft.
    const tags = [...FERRY.tags, "sea"];
    const [canon, source, genre] = ["Canon Divergent", "Harbour tales", "Horror"];
    const content = { ...CONTENT, tone_genre: { ...CONTENT.tone_genre, genre } };
    // The device already has the new tag, but still the old canon, source and genre. `shelf`
    // exists in this row alone.
    const row = {
      ...{
        ...{ ...ITEM, tags },
        id: "server-1",
        status: "saved",
        description: FERRY.summary,
        opening: FERRY.carry.opening,
        image: IMAGE,
      },
      ...{ selected: FERRY.carry.cast, payload: CONTENT, creatorDraft: FERRY, creatorMode: "advanced" },
      ...{ creatorVersion: "unified-v1", shelf: "left" },
    };
    const device = memoryStore({ [OWNER_KEY]: "member", [SCENARIOS_KEY]: JSON.stringify([row]) });
    // Has all four changes, while its `creatorDraft` is still the unchanged `FERRY`.
    const saved = {
      ...{ ...ITEM, tags, canon_mode: canon, source_name: source },
      ...{ id: "server-1", image_url: IMAGE, payload: { ...content, creatorDraft: FERRY } },
    };
    // Collects the requests, so that the test can look at what would go to the account. The answer
    // repeats the id and the picture of the request.
    const sent: Fields[] = [];
    const backend = {
      user: () => ({ id: "member" }),
      edge: async () => [saved],
      saveCreation: async (request: Fields) => {
        sent.push(request);
        return { id: request.id, image: request.image };
      },
    } as unknown as ScenarioSave["backend"];

    // My Creations brings the account's version along.
    keepScenario(device, readCreation("scenario", mapItem(saved)));
    expect(scenarioDesk(device).edit(storedScenario(device, row) ?? {})).toBe(true);
    const edit = scenarioDraft(device, form);
    edit.change(changes(["title", "The very last ferry"]));
    await saveScenario({ backend, device, tab: memoryStore(), draft: edit, desk: scenarioDesk(device), form });
    // The title and the time change with the edit, and the draft's profile isn't compared. The
    // payload's own profile is, as part of `content`.
    const { title: _, updatedAt: __, profile: ___, ...draft } = FERRY;
    // The draft that is sent along must have the account's tags, canon, source and genre too, or
    // opening it later would bring the old ones back.
    expect(sent[0]).toMatchObject({
      ...{ id: "server-1", remote: true, name: "The very last ferry", image: IMAGE, tags },
      ...{ canon_mode: canon, source_name: source },
      fields: { ...content, creatorDraft: { ...draft, tags, canon, source, genre } },
    });
    // The device's row takes over the new title and payload, and keeps `shelf`, which the account
    // knows nothing of.
    expect(read(device, SCENARIOS_KEY)).toMatchObject([
      { title: "The very last ferry", shelf: "left", payload: content },
    ]);
  },
);

// The payload has no `creatorDraft`, so the draft has to be built from the content itself.
it("a saved scenario without a draft can be edited with all of its content", () => {
  const saved = readCreation("scenario", mapItem({ ...ITEM, id: "server-1", image_url: IMAGE, payload: CONTENT }));
  const device = memoryStore({ [SCENARIOS_KEY]: JSON.stringify([saved]) });
  expect(scenarioDesk(device).edit(saved)).toBe(true);
  // These three are taken out, so the comparison says nothing about them, nor about `pace`.
  // Unknown parts of the profile, such as `legends`, are still compared.
  const { image_url: _, theme_song: __, chapter: ___, ...content } = CONTENT;
  expect(advancedItem(scenarioDraft(device, "advanced").now())).toMatchObject({
    ...ITEM,
    payload: { ...content, tone_genre: { genre: "Mystery", tone: "Wry" } },
  });
});

// The account has just a tone, an opening and a cast, with none of the larger parts. The title
// changes in the simple form and the result is read through the advanced one, so a source that got
// lost in between would show.
it("editing a short scenario keeps what the account has besides its few lines", () => {
  const { tone_genre, opening_message, cast_character_ids } = CONTENT;
  const payload = { tone_genre, opening_message, cast_character_ids };
  const saved = readCreation("scenario", mapItem({ ...ITEM, source_name: "Harbour tales", id: "server-1", payload }));
  const device = memoryStore({ [SCENARIOS_KEY]: JSON.stringify([saved]) });
  scenarioDesk(device).edit(saved);
  scenarioDraft(device, "simple").change(changes(["title", "The very last ferry"]));
  expect(advancedItem(scenarioDraft(device, "advanced").now())).toMatchObject({
    ...{ ...ITEM, title: "The very last ferry", source_name: "Harbour tales" },
    payload: { ...payload, tone_genre: { genre: "Mystery", tone: "Wry" } },
  });
});
