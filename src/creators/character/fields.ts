/*
 * Builds the table of everything that can be filled in about a character, and the names by which
 * other code finds it. A section calls `facts` or `sentences` with a group of the sheet, and both
 * pass their entries to `sheetRows`, which makes the rows. Steps and sections only arrange the
 * fields, while group and key name a fact: the `life` step holds the groups `relationships`,
 * `life_history` and `current_life`. The group must be part of the name, because `weaknesses` is a
 * key in both `knowledge_skills` and `lore`, and `secrets` in both `life_history` and
 * `continuity`.
 */
import { minorAge } from "../shared/adult-age";
import type { SheetGroup } from "../shared/person-sheet";
import { type GroupFields, line, type Row, sheetRows, wideLine } from "../shared/step-cards";
import { traitsFrom } from "../shared/traits";

/**
 * Every field of a character's sheet, by step and section. Drafts keep the values under `fields`. Elsewhere a field
 * goes by the name that `factName` returns.
 */
export const CHARACTER_FIELDS = {
  identity: {
    origins: facts("identity", {
      full_name: wideLine("Full or canonical name", { limit: 200 }),
      aliases: wideLine("Names, call signs, nicknames…", { limit: 500, storedAs: "list" }),
      age: line("E.g. 32", {
        limit: 80,
        // The answer is the message itself, or an empty text when `minorAge` finds nothing to
        // object to. Which ages count is decided in `minorAge` alone, so a change to that rule
        // belongs there and this line holds just the wording.
        fault: (age) => (minorAge(age) ? "Chat characters must be adults (18+)." : ""),
      }),
      birthday: line("E.g. 12 October", { limit: 120 }),
      gender: line("Their gender", { limit: 120 }),
      pronouns: line("E.g. he/him", { limit: 100 }),
      occupation: wideLine("What they do or their role", { limit: 240 }),
      birthplace: line("Where they were born", { limit: 180 }),
      nationality: line("Country or nationality", { limit: 180 }),
      languages: wideLine("English, Elvish, etc.", { limit: 400, storedAs: "list" }),
      sexuality: line("Optional", { limit: 160 }),
      education: wideLine("Education or training", { limit: 600 }),
    }),
  },

  appearance: {
    physical: facts("appearance", {
      height: line("E.g. 185 cm / 6′1″"),
      build: line("Lean, athletic, curvy…", { label: "Body Type / Build" }),
      skin_tone: line("Complexion, undertones…"),
      eye_color: line("E.g. steel grey"),
      hair_color: line("E.g. raven black"),
      hair_style: line("How they wear their hair…"),
      hair_length: line("Short, shoulder length…"),
      facial_hair: line("If applicable"),
    }),
    details: facts("appearance", {
      scars: wideLine("Visible marks and their locations…"),
      tattoos: wideLine("Designs, placement, meaning…"),
      piercings: wideLine("Ears, nose, etc."),
      distinguishing_features: wideLine("Freckles, dimples, unusual traits…"),
      clothing_style: wideLine("Wardrobe and signature outfits…"),
      scent: line("Perfume, flowers, cedarwood…"),
      voice: line("Pitch, texture, cadence…"),
    }),
  },

  personality: {
    /** Chosen, not typed. */
    traits: facts("personality_profile", {
      traits: { hint: "", storedAs: "lines", between: "\n", shownAs: traitsFrom },
    }),
    innerWorld: facts("personality_profile", {
      strengths: full("What do they excel at?"),
      flaws: full("Weaknesses, blind spots, contradictions…"),
      fears: full("What frightens them?"),
      insecurities: full("What do they doubt about themselves?"),
    }),
    habits: facts("personality_profile", {
      habits: half("Little daily habits…"),
      mannerisms: half("Expressions, gestures, quirks…"),
      temper: half("How do they handle frustration?"),
      humor: half("Dry, playful, silly, dark…"),
      social_style: full("Reserved, outgoing, observant…"),
      morals: full("Their sense of right and wrong…"),
      values: full("What matters most to them?"),
      boundaries: full("Their established limits…", { label: "Personal Boundaries" }),
    }),
    preferences: facts("preferences", {
      likes: full("Things that make them happy…"),
      dislikes: full("Things that irritate or upset them…"),
      hobbies: full("What they do for fun…"),
      favorite_foods: half("Meals and snacks they love…"),
      favorite_drinks: half("Tea, coffee, anything…"),
      favorite_music: half("Genres, artists, songs…"),
      favorite_books: half("Books and stories they enjoy…"),
      favorite_films: half("Films they return to…"),
      comforts: full("Places, objects or people…"),
      pet_peeves: full("Small things that bother them…"),
      guilty_pleasures: full("An unexpected indulgence…"),
    }),
  },

  life: {
    people: sentences("relationships", {
      family: full("Parents, siblings, children or other important family…"),
      friends: full("Closest friendships and trusted companions…"),
      rivals: full("Rivals, adversaries and complicated connections…", { label: "Rivals" }),
      exes: full("Previous relationships and what they left behind…"),
      current_relationships: full("Partners, spouses or other established relationships…"),
      important_people: full("Mentors, colleagues, protectors or anyone meaningful…"),
    }),
    relating: sentences("relationships", {
      attachment_style: full("How do they form and maintain close bonds?"),
      jealousy_style: full("How does jealousy appear, if at all?"),
      anger_style: full("How do they experience and express anger?"),
      hurt_style: full("How do they respond to emotional pain?", { label: "When Hurt" }),
      love_style: full("How do they express care or love?", { label: "Love & Affection" }),
    }),
    history: sentences("life_history", {
      background: full("Their history, origins and major context…"),
      childhood: full("Early memories and formative experiences…"),
      upbringing: full("How and where were they raised?"),
      achievements: full("Important victories, milestones or proud moments…"),
      failures: full("Setbacks or mistakes that shaped them…"),
      losses: full("Significant losses and lasting effects…"),
      secrets: full("Facts they deliberately conceal or that few people know…"),
      regrets: full("Choices and missed chances they reflect on…"),
      defining_events: full("Life-changing moments in their personal timeline…"),
    }),
    present: sentences("current_life", {
      home: full("Where and with whom do they live?"),
      finances: full("Financial situation, resources or constraints…"),
      routines: full("Work, sleep, habits, schedules…", { label: "Daily Routines" }),
      possessions: full("Items they keep, carry or treasure…", { label: "Important Possessions" }),
      pets: full("Animals and companions in their life…"),
      vehicles: full("Cars, motorcycles, mounts or other transport…"),
      goals: full("What are they working toward?"),
      problems: full("Unresolved issues, conflicts or challenges…"),
      responsibilities: full("Duties, obligations and people depending on them…"),
    }),
  },

  rp: {
    voice: sentences("rp_behavior", {
      speech_style: full("How do they normally speak? Short, formal, expressive…"),
      vocabulary: full("Words, phrases, slang or expressions they prefer…"),
      accent: full("Regional accent or distinctive pronunciation…"),
      texting_style: full("Message lengths, punctuation, emojis, replies or delays…"),
    }),
    reactions: sentences("rp_behavior", {
      affection_style: full("How do they show warmth, comfort or care?"),
      conflict_style: full("How do they respond to disagreements or pressure?"),
      flirting_style: full("How do they flirt, tease or show interest, if at all?"),
      intimacy_boundaries: full("Comfort levels, consent, limits and things to respect…"),
    }),
    abilities: sentences("knowledge_skills", {
      talents: full("Natural aptitudes and unusual strengths…"),
      qualifications: full("Formal education, certificates, training or licences…"),
      combat_skills: full("Combat training, tactics and level of proficiency…"),
      technical_skills: full("Engineering, computers, medicine, languages and more…"),
      creative_skills: full("Writing, music, art, cooking, crafting, design…"),
    }),
    limits: sentences("knowledge_skills", {
      weaknesses: full("Practical limitations, blind spots or skills they lack…"),
      knows: full("Facts, expertise, skills or information they actually possess…"),
      does_not_know: full("Information that must stay unknown unless they learn it naturally…"),
    }),
  },

  lore: {
    origins: sentences("lore", {
      species: full("Human, elf, android, alien, or another species…"),
      supernatural_status: full("Mortal, magical, cursed, immortal, awakened…"),
      affiliations: full("Organizations, houses, orders, guilds or allegiances…"),
      factions: full("Political groups, teams, clans, and their loyalties…"),
    }),
    powers: sentences("lore", {
      powers: full("Supernatural gifts, powers, special abilities…"),
      power_limits: full("Costs, restrictions, drawbacks, and what cannot be done…"),
      weaknesses: full("Species-specific vulnerabilities or supernatural weaknesses…"),
      magic_system_notes: full("Rules, sources, costs, and limits of magic…"),
    }),
    canon: sentences("continuity", {
      immutable_facts: full("Established details that must never be contradicted…"),
      flexible_facts: full("Details that may evolve naturally with the story…"),
    }),
    secrets: sentences("continuity", {
      secrets: full("Private truths or concealed information in the character’s history…"),
      knowledge_permissions: full("Who knows which facts? What can NPCs discover, and how?"),
      must_never_happen: full("Hard prohibitions for the roleplay, written clearly as never / without…"),
    }),
  },
};

/**
 * Taken from the keys of the table, so a step that is added there joins this type at once, and
 * `STEP_NAMES` doesn't compile until it has a name for it. The order matters too: `fieldsOf` walks
 * the sections as they are written above, because JavaScript keeps text keys in the order of
 * insertion. Moving a section within its step therefore moves its fields in that list as well.
 */
export type CharacterStep = keyof typeof CHARACTER_FIELDS;

/** In the order of the steps. */
export const STEP_NAMES: Readonly<Record<CharacterStep, string>> = {
  identity: "Identity",
  appearance: "Appearance",
  personality: "Personality & Preferences",
  life: "Life & Relationships",
  rp: "RP Behaviour & Skills",
  lore: "Lore & Continuity",
};

/** The name of a fact in research, reviews and marks: `identity.age`, for example. */
export const factName = ({ group, key }: Pick<Row, "group" | "key">): string => `${group}.${key}`;

/** All fields of a step, in the order of its page. */
export const fieldsOf = (step: CharacterStep): readonly Row[] => Object.values(CHARACTER_FIELDS[step]).flat();

/**
 * The type parameter ties the entries to the group, so they are checked against that group's own
 * keys. It can't demand the whole group, since one group may be spread over several calls:
 * `personality_profile` is split into `traits`, `innerWorld` and `habits`. A forgotten key
 * therefore gets past the compiler, and the test that compares the asked facts with `PERSON_SHEET`
 * is what catches it.
 */
function facts<Group extends SheetGroup>(group: Group, asked: GroupFields<Group>): Row[] {
  // These settings go along for the whole group, beside what an entry says for itself.
  // `strengths`, made by `full`, names no limit, so 4000 is the only one given for it, while
  // `full_name` brings its own 200. `traits` likewise brings `lines` and a line break where the
  // group has `text` and a comma. Raising the number here touches the entries that have none of
  // their own.
  return sheetRows("fields", group, asked, { limit: 4000, storedAs: "text", between: ", " });
}

/** Fields for whole sentences. When such a value is stored as a list, the field shows one item a line. */
function sentences<Group extends SheetGroup>(group: Group, asked: GroupFields<Group>): Row[] {
  // The same settings as in `facts`, but without `between`. Adding a comma here would change how a
  // stored list appears in these fields, and whole sentences often contain commas themselves, so
  // the items could no longer be told apart.
  return sheetRows("fields", group, asked, { limit: 4000, storedAs: "text" });
}

/**
 * Makes an entry for a wide field of three rows. Only a label can be added, as in `hurt_style`,
 * which becomes its hint, `wide: true`, `rows: 3` and `label: "When Hurt"`. Without one, the entry
 * has no `label` key at all, rather than an empty one. A field that needs its own limit or way of
 * storing can't get it through this helper unless the type of `more` grows.
 */
function full(hint: string, more: { label?: string } = {}) {
  return { hint, wide: true, rows: 3, ...more };
}

/**
 * The counterpart of `full` for shorter answers: also three rows, but with no `wide` key. It takes
 * no label, so an entry that needs a different one has to use `full` or be written out, as
 * `traits` is.
 */
function half(hint: string) {
  return { hint, rows: 3 };
}
