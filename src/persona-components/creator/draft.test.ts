/*
 * Checks the draft's path from a step's report to the finished record. A report is first reduced
 * to what the member changed, then merged into the draft together with the fields that mean the
 * same in the other method. Further cases cover starting or resuming an edit, the data handed to
 * the steps, the record made for saving and the reasons to refuse it. Everything runs on plain
 * values, without a page or a device.
 */
import { describe, expect, it } from "vitest";
import type { LocalPersona } from "../store/personas";
import {
  asNewPersona,
  dataForSteps,
  EMPTY_DRAFT,
  editOf,
  type PersonaCreatorDraft,
  readDraft,
  withEntered,
} from "./draft";
import { enteredIn, withUnseenRest } from "./entered";
import { personaOf, refusalOf } from "./record";

const draftOf = (data: PersonaCreatorDraft["data"], more = {}): PersonaCreatorDraft => ({
  ...EMPTY_DRAFT,
  data,
  ...more,
});

/**
 * 619 characters, of which a step shows the first 100. The cut falls inside a word, after "She
 * cou", so the unseen rest begins with "nts" and not with a space.
 */
const LONG = "She counts the ships at night. ".repeat(20).trim();
const SHOWN = LONG.slice(0, 100).trim();

describe("what a step reports", () => {
  const given = { name: "Mira", notes: LONG, tags: ["a", "b"], profile: { lore: { species: " elf " } } };
  // Differs from `given` as a real step may: the notes are cut, the species is trimmed, and an
  // empty role appears that the draft never had. None of this counts as a change.
  const shown = { name: "Mira", notes: SHOWN, tags: ["a", "b"], role: "", profile: { lore: { species: "elf" } } };

  it("reaches the draft only where the member changed it, and a change can be taken back", () => {
    // One function serves all the calls below, and their order matters: it remembers which fields
    // were ever changed.
    const entered = enteredIn(given, shown);
    expect(entered({ ...shown })).toEqual({});
    expect(entered({ ...shown, name: "Mir", tags: ["a"] })).toEqual({ name: "Mir", tags: ["a"] });
    // Name and tags are back at what was shown, yet they are reported because the call before
    // changed them. Left out, the draft would keep "Mir".
    expect(entered({ ...shown, notes: "" })).toEqual({ name: "Mira", tags: ["a", "b"], notes: "" });
    // Taking back the emptied notes restores the whole text, not just the 100 characters shown.
    expect(entered({ ...shown })).toMatchObject({ notes: LONG });
    expect(entered({ ...shown, profile: { lore: { species: "fae" } } }).profile).toEqual({ lore: { species: "fae" } });
  });

  // The rest is added again only if the edited text still contains one of the 16-character pieces
  // of what was shown. The second case has lost the shown ending and the rest starts inside a
  // word, so a space joins them; the first still has that ending and is joined directly.
  it.each([
    ["its beginning edited", `Now ${SHOWN}`, `Now ${LONG}`],
    ["its end shortened to make room", SHOWN.slice(0, 60), `${SHOWN.slice(0, 60)} ${LONG.slice(SHOWN.length)}`],
    ["all of it written anew", "A new story.", "A new story."],
    ["emptied", "", ""],
  ])("a long text keeps what wasn't shown: %s", (_, edited, kept) => {
    expect(withUnseenRest(edited, SHOWN, LONG)).toBe(kept);
  });
});

it("a change made in one method wins over the older value of the other", () => {
  const profile = {
    identity: { age: "30" },
    life_history: { background: "old" },
    personality_profile: { traits: ["Calm"] },
  };
  // The draft holds the old age in three places. Reporting `age` alone has to bring all of them to
  // 40, or a later reader could pick up the 30.
  const simple = withEntered(draftOf({ age: "30", age_text: "30", profile }), {
    age: "40",
    backstory: "new",
    personalityTraits: ["Kind"],
  });
  expect(simple.data).toMatchObject({
    age_text: "40",
    profile: {
      identity: { age: "40" },
      life_history: { background: "new" },
      personality_profile: { traits: ["Kind"] },
    },
  });
  // The same in the other direction: a trait set in the profile reaches the field of the simple
  // steps.
  const advanced = withEntered(simple, { profile: { personality_profile: { traits: ["Serious"] } } });
  expect(advanced.data.personalityTraits).toEqual(["Serious"]);
  // Twins that the draft doesn't have yet aren't created.
  expect(withEntered(draftOf({}), { age: "40" }).data).toEqual({ age: "40" });
});

it("pictures and hostile names stay out of the entered data", () => {
  // `JSON.parse` makes `__proto__` an ordinary own key, which the spread below copies. Written in
  // an object literal, it would set the prototype instead and test nothing.
  const hostile = JSON.parse(
    '{"__proto__": {"polluted": true}, "profile": {"constructor": {"x": 1}, "lore": {"a": "b"}}}',
  );
  const { data } = withEntered(draftOf({ image: "https://a.example/x.png" }), {
    ...hostile,
    imageUrl: "blob:x",
    imageFile: null,
    imageRemoved: false,
  });
  expect(data).toEqual({ image: "https://a.example/x.png", profile: { lore: { a: "b" } } });
  expect(({} as Record<string, unknown>).polluted).toBeUndefined();
});

describe("editing a persona", () => {
  const persona = {
    id: "p1",
    name: "Mira",
    description: "A keeper.",
    notes: "from her page",
    traits: ["Kind"],
    tags: [],
    image: "https://a.example/x.png",
    portrait: 5,
    favorite: true,
    creationMode: "advanced",
    preferences: "slow burn",
  } satisfies LocalPersona;

  it("begins with the persona as it stands, or goes on with what was changed before", () => {
    // The stored draft belongs to p2, so none of it may show up in an edit of p1.
    const fresh = editOf(persona, draftOf({ name: "Other" }, { personaId: "p2" }));
    expect(fresh).toMatchObject({ mode: "advanced", step: 0, personaId: "p1", changed: [] });
    expect(fresh.data).toMatchObject({ shortDescription: "A keeper.", additionalNotes: "from her page" });
    expect(fresh.data).not.toHaveProperty("preferences");

    const unfinished = withEntered({ ...fresh, step: 3 }, { name: "Mira Vale" });
    // Passes through JSON and `readDraft` as a stored draft does. Only the name is listed as
    // changed, so the notes come from the persona as it stands now.
    const resumed = editOf(
      { ...persona, notes: "written meanwhile" },
      readDraft(JSON.parse(JSON.stringify(unfinished))),
    );
    expect(resumed).toMatchObject({ step: 3, data: { name: "Mira Vale", additionalNotes: "written meanwhile" } });
    expect(asNewPersona(resumed)).not.toHaveProperty("personaId");
  });

  it("opens the advanced steps with the age and the picture that the simple ones know", () => {
    const given = dataForSteps(draftOf({ age: "25", image: persona.image }));
    expect(given).toMatchObject({ age_text: "25", image_url: persona.image, imageUrl: persona.image });
  });

  // The portrait number travels through the draft's data; without one, `personaOf` would fall back
  // to 1.
  it("keeps its face", () => {
    const record = personaOf(editOf(persona, EMPTY_DRAFT), "p1", new Date(0));
    expect(record).toMatchObject({
      portrait: 5,
      notes: "from her page",
      description: "A keeper.",
      creationMode: "advanced",
    });
  });
});

// In simple mode every refused age gets the same sentence, while advanced mode passes on the
// specific one. The third row has a fitting age of 40 but is refused for the one in its profile.
// No age at all is accepted.
it.each([
  [{ name: " " }, "", "Add a name before saving."],
  [{ name: "M", age: "17" }, "simple", "Persona ages must be 18 or older."],
  [{ name: "M", age: "40", profile: { identity: { age: "17 years" } } }, "advanced", "Persona must be at least 18."],
  [{ name: "M", age_text: "Teenager" }, "advanced", "Specify an adult age (18+)."],
  [{ name: "M", age_text: "18+" }, "advanced", ""],
  [{ name: "M", age: "100" }, "simple", ""],
  [{ name: "M" }, "simple", ""],
])("%j is refused with %j: %s", (data, mode, refusal) => {
  expect(refusalOf(draftOf(data, { mode }))).toBe(refusal);
});
