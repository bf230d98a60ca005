/**
 * All facts about a person, by group, each with the label that members see. Personas and characters share them. Each
 * form has hints, sizes and an order of its own.
 */
export const PERSON_SHEET = {
  identity: {
    full_name: "Full Name",
    age: "Age",
    pronouns: "Pronouns",
    gender: "Gender",
    occupation: "Occupation / Role",
    aliases: "Aliases & Nicknames",
    birthday: "Birthday",
    birthplace: "Birthplace",
    nationality: "Nationality",
    languages: "Languages",
    sexuality: "Sexuality",
    education: "Education",
  },
  appearance: {
    height: "Height",
    build: "Build / Body Type",
    skin_tone: "Skin Tone",
    eye_color: "Eye Colour",
    hair_color: "Hair Colour",
    hair_style: "Hair Style",
    hair_length: "Hair Length",
    facial_hair: "Facial Hair",
    scars: "Scars",
    tattoos: "Tattoos",
    piercings: "Piercings",
    distinguishing_features: "Distinguishing Features",
    clothing_style: "Clothing Style",
    scent: "Signature Scent",
    voice: "Voice",
  },
  personality_profile: {
    traits: "Personality Traits",
    strengths: "Strengths",
    flaws: "Flaws",
    fears: "Fears",
    insecurities: "Insecurities",
    habits: "Habits",
    mannerisms: "Mannerisms",
    temper: "Temper",
    humor: "Sense of Humour",
    social_style: "Social Style",
    morals: "Morals",
    values: "Values",
    boundaries: "Boundaries",
  },
  preferences: {
    likes: "Likes",
    dislikes: "Dislikes",
    hobbies: "Hobbies",
    favorite_foods: "Favourite Foods",
    favorite_drinks: "Favourite Drinks",
    favorite_music: "Favourite Music",
    favorite_books: "Favourite Books",
    favorite_films: "Favourite Films",
    comforts: "Comforts",
    pet_peeves: "Pet Peeves",
    guilty_pleasures: "Guilty Pleasures",
  },
  relationships: {
    family: "Family",
    friends: "Friends",
    important_people: "Important People",
    current_relationships: "Current Relationships",
    exes: "Past Relationships",
    rivals: "Rivals & Conflicts",
    attachment_style: "Attachment Style",
    love_style: "Love Style",
    jealousy_style: "Jealousy Style",
    anger_style: "Anger Style",
    hurt_style: "Hurt Style",
  },
  life_history: {
    background: "Backstory",
    childhood: "Childhood",
    upbringing: "Upbringing",
    defining_events: "Defining Events",
    achievements: "Achievements",
    failures: "Failures",
    losses: "Losses",
    secrets: "Secrets",
    regrets: "Regrets",
  },
  current_life: {
    home: "Home",
    routines: "Routines",
    finances: "Finances",
    possessions: "Possessions",
    pets: "Pets",
    vehicles: "Vehicles",
    goals: "Goals",
    problems: "Current Problems",
    responsibilities: "Responsibilities",
  },
  rp_behavior: {
    speech_style: "Speech Style",
    vocabulary: "Vocabulary",
    accent: "Accent",
    texting_style: "Texting Style",
    affection_style: "Affection Style",
    conflict_style: "Conflict Style",
    flirting_style: "Flirting Style",
    intimacy_boundaries: "Intimacy Boundaries",
  },
  knowledge_skills: {
    talents: "Talents",
    qualifications: "Qualifications",
    combat_skills: "Combat Skills",
    technical_skills: "Technical Skills",
    creative_skills: "Creative Skills",
    weaknesses: "Weaknesses",
    knows: "What They Know",
    does_not_know: "What They Do Not Know",
  },
  lore: {
    species: "Species",
    supernatural_status: "Supernatural Status",
    powers: "Powers & Abilities",
    power_limits: "Power Limits",
    weaknesses: "Lore Weaknesses",
    affiliations: "Affiliations",
    factions: "Factions",
    magic_system_notes: "Magic System Notes",
  },
  continuity: {
    immutable_facts: "Immutable Facts",
    flexible_facts: "Flexible Facts",
    secrets: "Secrets",
    knowledge_permissions: "Knowledge Permissions",
    must_never_happen: "Must Never Happen",
  },
} as const;

/**
 * The names of the groups, taken from the keys of the sheet, so a group that is added, renamed or
 * removed there changes this type with it. A misspelt group in `SHEET_STEPS` then fails to
 * compile, but a group that no step lists still compiles, and has to be added to a step by hand.
 * At present the eleven groups stand in the six steps once each. A group is also needed to tell
 * facts apart, since keys repeat: `secrets` is in `life_history` and in `continuity`, and
 * `weaknesses` is in `knowledge_skills` and in `lore`, each time with its own label or treatment.
 */
export type SheetGroup = keyof typeof PERSON_SHEET;

/** The groups of each of the six steps. */
export const SHEET_STEPS: readonly (readonly SheetGroup[])[] = [
  ["identity"],
  ["appearance"],
  ["personality_profile", "preferences"],
  ["relationships", "life_history", "current_life"],
  ["rp_behavior", "knowledge_skills"],
  ["lore", "continuity"],
];

/**
 * Private facts of a character, and how each is treated: `tagged` marks its field, `hidden` covers it in a review until
 * the member asks, `unticked` leaves it to the member whether research may fill it in.
 */
const PRIVATE_FACTS: Readonly<Record<string, readonly Privacy[]>> = {
  "continuity.secrets": ["tagged", "hidden", "unticked"],
  "continuity.knowledge_permissions": ["tagged", "hidden", "unticked"],
  "life_history.secrets": ["hidden", "unticked"],
  "continuity.must_never_happen": ["unticked"],
};

/**
 * The treatments are independent of each other, so a fact lists every one that applies to it and
 * none follows from another. For example, `life_history.secrets` gives true for "hidden" and
 * "unticked" but false for "tagged", while `continuity.must_never_happen` gives true for
 * "unticked" alone. A fact without an entry gives false for all three. The keys of `PRIVATE_FACTS`
 * are plain strings: a misspelt one compiles and simply never matches, so a renamed fact must be
 * renamed there too. The own-key test in `isPrivate` keeps out inherited names such as
 * `constructor`, whose value has no `includes` to call.
 */
export type Privacy = "tagged" | "hidden" | "unticked";

/** `fact` is a group and a key: `continuity.secrets`. */
export const isPrivate = (fact: string, privacy: Privacy): boolean =>
  Object.hasOwn(PRIVATE_FACTS, fact) && PRIVATE_FACTS[fact]?.includes(privacy) === true;
