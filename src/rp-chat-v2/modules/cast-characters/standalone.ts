/*
 * Supplies what the cast screen needs on a page of its own: a navigation shell, message texts and
 * a sample cast. The shell is built once, when the module loads, and standalonePage puts it in
 * front of whatever screen markup it receives. The sample entries start from a common record and
 * then override parts of it by spreading, so the order within each entry matters. The helpers that
 * build them stand below the list, which works because function declarations are hoisted.
 */
import { attributes, html, type Markup } from "../../../kit/html";
import type { Fields } from "../../../kit/read";
import { standaloneShell } from "../frame/standalone-shell";

/** The screen on a page of its own, with a navigation beside it. */
export const standalonePage = (screen: Markup): Markup => html`${shell}${screen}`;

/**
 * Defined after standalonePage, which is fine because that function reads it only when called.
 * Calling standalonePage while the module is still loading, above this line, would fail.
 */
const shell = standaloneShell({
  prefix: "scc",
  label: "Demo navigation",
  entries: ["VESK & Continuity", "Settings"],
  current: "VESK & Continuity",
  // All entries share one action; data-title tells which of them was clicked.
  control: (entry) => attributes({ "data-action": "shell-nav", "data-title": entry }),
});

/**
 * Messages for a page without a host that could save something or open other screens. Some of them are also shown when
 * the host's answer has no message.
 */
export const STANDALONE_TEXTS = {
  saved: "Character saved in the offline preview only.",
  handedOn: "Character saved. World Bible synchronization is handled by the integration adapter.",
  removed: "Removed from this RP cast. Library and World Bible records were not deleted.",
  chosen: "RP cast refreshed from the existing Choose Characters flow.",
  notSent: "Offline preview: cast-only request prepared; no AI call was made.",
  add: "Choose Characters opens through the existing REROZORA app after integration. No character was added.",
  picture: "Picture generation is not connected in this standalone preview.",
  studio: "Full Character Studio opens through the current app after integration.",
  relationships: "Relationships navigation is connected during integration.",
  memories: "Memories navigation is connected during integration.",
  timeline: "Timeline navigation is connected during integration.",
  worldBible: "World Bible navigation is connected during integration.",
  // A function, because the section is known only at the click: "Locations" gives a sentence that
  // starts with that word.
  section: (title: string): string => `${title} is a separate REROZORA module.`,
  app: (title: string): string => `${title} is part of the existing app navigation.`,
};

/** The people that modules show on a page of their own. */
export const SAMPLE_CAST: readonly Fields[] = [
  {
    ...person("ines", "Ines Halloran", "Lead", "present", "She lit the lamp in the latest scene."),
    sourceType: "library",
    libraryCharacterId: "library-ines",
    featured: true,
    updatedAt: "2027-01-01T08:00:00.000Z",
    notes: "Keeps the light on Skerry Vor, and every promise she has made there.",
    profile: {
      bio: "A lighthouse keeper who counts boats.",
      details: "Dry humour, strong tea, a logbook for everything.",
      background: "Born on the rock. Her father kept the light before her.",
    },
    ...counts("ines", 6, 3, 4),
    presenceEvidence: {
      kind: "accepted_canon",
      summary: "She lit the lamp in the latest scene.",
      messageId: "sample-message-1",
    },
  },
  {
    ...person("tobias", "Tobias Wren", "Ally", "present", "He came up the stairs with the mail."),
    profile: {
      bio: "A clockmaker who can't be hurried.",
      details: "Carries three watches; one of them is right.",
      background: "Came for a week, nine years ago.",
    },
    ...counts("tobias", 4, 2, 2),
  },
  {
    ...person("noor", "Noor Rahimi", "Ally", "present", "She draws the coast at the kitchen table."),
    profile: {
      bio: "A cartographer of places that move.",
      details: "Left-handed, exact, easily amused.",
      background: "Her first map was wrong, and saved a ship.",
    },
    ...counts("noor", 3, 2, 1),
  },
  {
    ...person("odalys", "Odalys Quintero", "Family", "offscreen", "She stayed in the village."),
    profile: {
      bio: "A herbalist with opinions.",
      details: "Knows what grows on salt.",
      background: "Married into the light, as she puts it.",
    },
    ...counts("odalys", 2, 1, 1),
  },
  {
    ...person("finch", "Finch", "Friend", "offscreen", "He was sent to the harbour for oil."),
    profile: { bio: "An apprentice of everything." },
  },
  person("seraphine", "Seraphine Duval", "Rival", "offscreen", "She sings in the capital this winter."),
  person("lucan", "Lucan Ashdown", "Rival", "offscreen", "He rode inland before the storm."),
  {
    ...person("tamsin", "Tamsin Crowe", "Ally", "unknown", "Nobody has said where she went."),
    presenceEvidence: { kind: "insufficient_evidence", summary: "Nobody has said where she went." },
  },
];

/**
 * Derives the linked values from the id: "finch" gives the portrait "finch.webp" and the World
 * Bible id "world-finch". Notes, profile and updatedAt are not set, so an entry made by this call
 * alone lacks them. Entries spread this record first, so their own keys win, as when "ines" turns
 * the source from "rp" into "library". The presence is a plain string here, so the compiler won't
 * catch a misspelt one.
 */
function person(id: string, name: string, role: string, presence: string, summary: string): Fields {
  return {
    id,
    identityId: id,
    name,
    role,
    presence,
    sourceType: "rp",
    portrait: `${id}.webp`,
    links: { worldBibleId: `world-${id}` },
    presenceEvidence: { kind: "accepted_canon", summary },
    lockFields: {},
  };
}

/**
 * Meant to be spread after person(), whose links it replaces as a whole, since a spread doesn't
 * merge nested objects. That is why the World Bible id is repeated; without it, the entry would
 * lose that link. Mind the order of the numbers: counts("ines", 6, 3, 4) means 6 memories, 3
 * relationships and 4 timeline events. Entries that skip this call state no counts at all, which
 * is different from stating 0.
 */
function counts(id: string, memories: number, relationships: number, timeline: number): Fields {
  return { links: { worldBibleId: `world-${id}`, memories, relationships, timeline } };
}
