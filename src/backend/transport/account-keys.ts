/**
 * What on this device is a member's own: it is put aside when they leave and comes back with them. A name that ends
 * in "*" stands for every key that begins so. Moved values are found by their place in this list, so new names go
 * to its end.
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
 * What a creator is writing: all the keys that belong to one draft, the one first that names it. Every key may end in a
 * dot and an id, for creators that write several drafts at a time.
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
 * A picture never meets another draft's words. Whoever signs in while something is being written goes on with it; the
 * draft that they had there before waits beside it (`waiting-drafts.ts`). So a draft is stored once there is a word in
 * it: an empty one would send the member's own to wait.
 */
const DRAFTS_IN_PROGRESS: readonly (readonly string[])[] = [
  PERSONA_DRAFT_KEYS,
  CHARACTER_DRAFT_KEYS,
  SCENARIO_DRAFT_KEYS,
];

/** Drafts that were put aside: those of a visitor join the member's who signs in. */
export const SAVED_DRAFTS: readonly string[] = [
  "rerozora.preview.character.savedDrafts.v1",
  "rerozora.scenario.simple.drafts.v1",
  "rerozora.scenario.advanced.drafts.v1",
];

/** Of the stories that are played here without the service, the one that a key belongs to: its keys are one thing. */
export function playedStory(key: string): string | null {
  const [family, rp, chat] = key.split(":");
  return family === "rerozora-chat-preview" ? `${rp}:${chat}` : null;
}

/**
 * Where a key stands in the list, and how it goes on after the name of a family; null for what belongs to the device.
 */
export function accountPlace(key: string): { at: number; rest: string | null } | null {
  const at = ACCOUNT_KEYS.findIndex((name) => key === name || (isFamily(name) && key.startsWith(beginning(name))));
  const name = ACCOUNT_KEYS[at];
  return name ? { at, rest: isFamily(name) ? key.slice(beginning(name).length) : null } : null;
}

export const isFamily = (name: string): boolean => name.endsWith("*");

export const beginning = (family: string): string => family.slice(0, -1);

/** All keys of the draft to which this one belongs, the creator's first key first; null when it belongs to none. */
export function draftKeys(key: string): readonly string[] | null {
  for (const keys of DRAFTS_IN_PROGRESS) {
    const own = keys.find((each) => key === each || key.startsWith(`${each}.`));
    if (own) return keys.map((each) => each + key.slice(own.length));
  }
  return null;
}
