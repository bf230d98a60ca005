/**
 * The keys of a member's own data on this device. This data is stashed when they sign out and restored when they sign
 * in again. A name that ends in "*" stands for every key that begins with it. Stashed values refer to positions in this
 * list, so add new names at the end.
 */
export const ACCOUNT_KEYS = [
  "rerozora-profile",
  "rerozora-rps",
  "rerozora-saved-chats",
  "rerozora-notifications",
  "rerozora-support-tickets",
  "rerozora-support-draft",
  "rerozora-favorites",
  "rerozora-favorite-details",
  "rerozora-personas",
  "rerozora-draft",
  "rerozora-scenarios",
  "rerozora-scenario-current",
  "rerozora.preview.character.savedDrafts.v1",
  "rerozora.scenario.preview.characters.v1",
  "rerozora-persona-creator-v2*",
  "rerozora.creator.picture.*",
  "rerozora.preview.character.current.v1",
  "rerozora.preview.character.advanced.v1",
  "rerozora.scenario.simple.current.v1",
  "rerozora.scenario.simple.drafts.v1",
  "rerozora.scenario.advanced.current.v1",
  "rerozora.scenario.advanced.drafts.v1",
  "rerozora-character-drafts",
  "rerozora-demo-drafts",
  "rerozora.waiting-draft.*",
  "rerozora-favorite-cards",
  "rerozora-chat-preview:*",
  "rerozora.scenario-pictures",
  "rerozora-chat-seeded",
] as const;

/*
 * The keys of the draft that each creator is writing. The first key names the draft. Creators that write several drafts
 * at a time add a dot and an id to every key.
 */
export const PERSONA_DRAFT_KEYS = ["rerozora-persona-creator-v2", "rerozora.creator.picture.persona"] as const;
export const CHARACTER_DRAFT_KEYS = [
  "rerozora.preview.character.current.v1",
  "rerozora.preview.character.advanced.v1",
  "rerozora.creator.picture.character",
] as const;
export const SCENARIO_DRAFT_KEYS = [
  "rerozora.scenario.simple.current.v1",
  "rerozora.scenario.advanced.current.v1",
  "rerozora.creator.picture.scenario",
] as const;

/**
 * The keys of a draft are moved together, so that a picture never ends up with another draft's text. A member who signs
 * in while a draft is being written goes on with that draft, and the one that they had before becomes a pending draft
 * (`pending-drafts.ts`). That is why creators store a draft only once it contains a word: an empty one would push the
 * member's own draft aside.
 */
const DRAFTS_IN_PROGRESS: readonly (readonly string[])[] = [
  PERSONA_DRAFT_KEYS,
  CHARACTER_DRAFT_KEYS,
  SCENARIO_DRAFT_KEYS,
];

/** Lists of saved drafts. When a member signs in, the visitor's list is merged into theirs. */
export const SAVED_DRAFTS: readonly string[] = [
  "rerozora.preview.character.savedDrafts.v1",
  "rerozora.scenario.simple.drafts.v1",
  "rerozora.scenario.advanced.drafts.v1",
];

/**
 * The story that a key belongs to, if it is one that is played without the service. A story's keys are moved together.
 */
export function playedStory(key: string): string | null {
  const [family, rp, chat] = key.split(":");
  return family === "rerozora-chat-preview" ? `${rp}:${chat}` : null;
}

/**
 * A key's position in `ACCOUNT_KEYS` and, if its name there ends in "*", the rest of the key. Null if the key belongs
 * to the device and not to a member.
 */
export function accountPlace(key: string): { at: number; rest: string | null } | null {
  const at = ACCOUNT_KEYS.findIndex((name) => key === name || (isFamily(name) && key.startsWith(beginning(name))));
  const name = ACCOUNT_KEYS[at];
  return name ? { at, rest: isFamily(name) ? key.slice(beginning(name).length) : null } : null;
}

export const isFamily = (name: string): boolean => name.endsWith("*");

export const beginning = (family: string): string => family.slice(0, -1);

/** All keys of the draft that this key belongs to, beginning with the one that names it; null if it belongs to none. */
export function draftKeys(key: string): readonly string[] | null {
  for (const keys of DRAFTS_IN_PROGRESS) {
    const own = keys.find((each) => key === each || key.startsWith(`${each}.`));
    if (own) return keys.map((each) => each + key.slice(own.length));
  }
  return null;
}
