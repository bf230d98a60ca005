/*
 * Builds the sample story in two halves: seedRp gives the turns with their replies, and seedMeta
 * gives the state around them, such as people, places and settings. Both draw on the same names
 * and the same time of day, so the halves agree. Each call builds new records and stores nothing;
 * startStory and the import take the result and replace the parts that should differ.
 */
import { categoryIndex } from "../model/categories";
import { GENERATION_DEFAULTS, PRESENTATION_DEFAULTS } from "../tools/settings";
import type { StoredStory, StoredTurn } from "./stored-story";
import type { OfflineData } from "./story-records";
import { newStoryData } from "./story-records";

/** The story that an empty preview begins with. Everything in it is made up. */

export const OWNER = "preview-owner";
/**
 * Only the fallback id. startStory and the import pass an id of their own, which then begins the
 * ids of the turns and replies.
 */
const SAMPLE_ID = "preview-glasshouse";

/** The people in the prewritten replies, by their ids. */
export const SAMPLE_PEOPLE = { persona: "Wren", elara: "Elara", tobias: "Tobias", corin: "Corin" };
const { persona, elara, tobias, corin } = SAMPLE_PEOPLE;

/**
 * Stands both in the event of the opening reply and in the date of the story data. phaseOf prefers
 * a certain event of a committed reply and falls back to the date, so the two should match.
 */
const EVENING = "Evening";

/**
 * The line breaks in these template strings are part of the message, so indenting the second line
 * would add spaces to the text.
 */
const OPENING = `*The last light lies amber on the panes of the glasshouse. Between the lemon trees a single lamp is burning, and beneath it, on the iron table, waits a letter with an unbroken seal.*
*${elara} does not look up when the door opens. She trims one more leaf, then sets the scissors down.*
“You came. I had begun to think the rain would keep you.”`;

const FIRST_WORDS = `*${persona} shakes the water from her coat and stops at the edge of the lamplight.*
“You wrote that it could not wait. Whose seal is that?”`;

/**
 * The order matters: seedRp displays the first one and offers the second as its alternative.
 */
const REPLIES = [
  `*${elara} turns the letter over, so that the wax catches the light: a key between two branches.*
“The Accord’s. Nobody has used it for eleven years.” *Her thumb rests beside the seal and does not break it.* “It came this morning. With your name inside, they say, and mine.”`,
  `*For a while there is only the rain on the glass. ${elara} moves the lamp a little, until it stands between the two of you.*
“I would rather you read it yourself,” *she says quietly.* “I have been wrong about this seal before.”`,
];

/**
 * Gives one committed turn and one that is still open. The id begins every turn, prompt and reply
 * id, so stories made with different ids don't share them: seedRp("a") has the replies a:reply:1,
 * a:reply:2 and a:alternative:quiet.
 */
export function seedRp(id = SAMPLE_ID): StoredStory {
  // The revision 0 must equal the promptRevision of the turn, since currentReply finds a reply
  // only if both the id and the revision match.
  const reply = (name: string, content = "", events: StoredTurn["variants"][number]["events"] = []) => ({
    id: `${id}:${name}`,
    content,
    promptRevision: 0,
    events,
  });
  const opening = reply("reply:1", OPENING, [{ key: "time:phase", value: EVENING, evidence: "explicit" }]);
  return {
    id,
    owner: OWNER,
    revision: 0,
    derivationStatus: "ready",
    turns: [
      {
        id: `${id}:turn:1`,
        prompt: null,
        promptRevision: 0,
        variants: [opening],
        displayedVariantId: opening.id,
        committedVariantId: opening.id,
      },
      {
        id: `${id}:turn:2`,
        prompt: { id: `${id}:user:2`, content: FIRST_WORDS },
        promptRevision: 0,
        variants: [reply("reply:2", REPLIES[0]), reply("alternative:quiet", REPLIES[1])],
        displayedVariantId: `${id}:reply:2`,
        committedVariantId: null,
      },
    ],
    derived: [],
    manualFacts: [],
    outbox: [],
    activity: [],
  };
}

const ILLUSTRATION = "assets/glasshouse.svg";

/**
 * Starts from the usual state and overrides it, so that spread has to come first. In date, bible
 * and settings the usual values are spread again, because the nested object would otherwise
 * replace them whole. In settings the generation defaults win over the presentation defaults, and
 * both win over the usual ones.
 */
export function seedMeta(): OfflineData {
  const usual = newStoryData();
  // Without "as const", the type of source would widen from "manual" to string.
  const written = { source: "manual" as const, archived: false };
  const memory = { whoRemembers: [], participants: [], lockedFields: [], isPrivate: false };
  return {
    ...usual,
    title: "The Glasshouse Accord",
    sceneTitle: "A letter in the glasshouse",
    scenario: "An old seal has come back, and two names stand under it.",
    location: "The conservatory",
    threads: "Who has sent the letter?\nWhat was the Accord?",
    art: ILLUSTRATION,
    backgroundArt: ILLUSTRATION,
    background: "Full",
    date: { ...usual.date, mode: "Unknown", era: "", phase: EVENING },
    persona: { id: "wren", name: persona },
    personaDetails: {
      wren: { role: "A courier who reads what she carries", notes: "Keeps her promises, and a list of them." },
    },
    cast: [
      {
        id: "elara",
        name: elara,
        role: "Keeper of the glasshouse",
        notes: "Patient with plants, less so with people.",
        origin: "Library",
        presence: "present",
        present: true,
      },
      {
        id: "tobias",
        name: tobias,
        role: "Gardener",
        notes: "Hears more than he says.",
        origin: "RP only",
        presence: "offscreen",
        present: false,
      },
      {
        id: "corin",
        name: corin,
        role: "Envoy of the Accord",
        notes: "Always a little early.",
        origin: "RP only",
        presence: "offscreen",
        present: false,
      },
    ],
    relationships: [
      {
        id: "pair-wren-elara",
        a: "wren",
        b: "elara",
        phase: "Friends",
        trust: "High",
        affection: "Quiet",
        status: "Steady",
        summary: "They write more than they meet.",
        hurt: "A winter without letters.",
        habits: "Tea before any news.",
      },
    ],
    bible: {
      ...usual.bible,
      [categoryIndex("overview")]: [
        {
          id: "bible-overview",
          title: "The Accord",
          text: "A promise between two houses, kept under glass.",
          ...written,
        },
      ],
      [categoryIndex("locations")]: [
        { id: "bible-place", title: "The conservatory", text: "Neutral ground. Nobody is followed there.", ...written },
      ],
      [categoryIndex("world_rules")]: [
        { id: "bible-rule", title: "An unbroken seal", text: "Whoever breaks it accepts what it says.", ...written },
      ],
    },
    memories: [
      {
        id: "memory-first",
        title: "The first letter",
        text: `${elara} once answered a letter that was meant for somebody else.`,
        ...written,
        ...memory,
      },
    ],
    knowledge: [
      {
        id: "knowledge-seal",
        title: "The seal is older than the house",
        text: "The wax is new, the stamp is not.",
        classification: "Theory",
        kind: "theory",
        _category: "theories",
        ...written,
      },
    ],
    suggestions: [
      { id: "suggestion-key", title: "The key", text: "Ask what the key on the seal opens.", status: "pending" },
    ],
    scenes: [
      { id: "scene-conservatory", name: "The conservatory", summary: "Where the letter waits." },
      { id: "scene-archive", name: "The flooded archive", summary: "Nobody has been there yet." },
    ],
    settings: {
      ...usual.settings,
      ...PRESENTATION_DEFAULTS,
      ...GENERATION_DEFAULTS,
    },
  };
}
