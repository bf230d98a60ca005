/*
 * Answers in place of an AI with prewritten replies. A request first waits, then fails if a fault
 * asks for that, and only then opens the story to choose a text by point of view and by who is
 * present. The counter `fixtureIndex` in the story's data moves the choice on from reply to reply.
 * Names are filled in at the end, so renamed people appear under their present names.
 */
import { jsonCopy } from "../../kit/json";
import { pause } from "../../kit/wait";
import { isSamePov } from "../tools/settings";
import { SAMPLE_PEOPLE } from "./sample-story";
import type { StoredStory, VariantEvent } from "./stored-story";
import { isPresent } from "./story-facts";
import type { OfflineData } from "./story-records";

/** What can go wrong with the next reply, for trying out how the chat deals with it. */
export type Fault = "none" | "error" | "timeout" | "malformed" | "save";

/**
 * A reply's events become facts of the story only once it is committed, when `withFacts` reads
 * them.
 */
export interface FixtureReply {
  content: string;
  events: VariantEvent[];
}

/** In milliseconds. The chat gives up sooner than that. */
const TIMEOUT_DELAY = 6000;

interface ReplyOptions {
  fault: Fault;
  /**
   * In milliseconds. The fault `timeout` replaces it with its own delay.
   */
  delay: number;
  signal: AbortSignal;
  /** Returns the story as it is when the reply is written. */
  story(): { story: StoredStory; data: OfflineData };
}

/** Returns the next prewritten reply after `delay`. */
export async function generateFixture({ fault, delay, signal, story: open }: ReplyOptions): Promise<FixtureReply> {
  // Waiting comes before everything else, so a cancelled request leaves the story's data
  // untouched. After this line nothing is awaited, and an abort has no more effect here.
  await untilAborted(signal, pause(fault === "timeout" ? TIMEOUT_DELAY : delay));
  // Both faults end before the counter moves, so the next request gets the reply that this one
  // would have had. `save` isn't handled here and yields an ordinary reply.
  if (fault === "error") throw new Error("Mock service unavailable. Your previous reply is safe.");
  if (fault === "malformed") return { content: "", events: [] };
  // Opened only now, so that changes made during the wait count. The counter and the request are
  // written into this very object, and keeping them is left to the caller.
  const { story, data } = open();
  const place = data.fixtureIndex;
  data.fixtureIndex = place + 1;
  data.lastRequest = jsonCopy({
    settings: data.settings,
    directions: data.commands,
    researchContext: data.researchContext ?? [],
    at: new Date().toISOString(),
  });
  const elara = data.cast.find(({ id }) => id === "elara");
  // Only a plain `true` counts as present. If the cast has no such member, or `isPresent` gives
  // any other answer, the bystander's scene is used.
  const isElaraThere = elara !== undefined && isPresent(story, elara) === true;
  return replyFor(data.settings.pov, namesIn(data), isElaraThere, place);
}

/**
 * Settles with whichever comes first, the work or the abort. The work itself isn't stopped; its
 * result is just ignored.
 */
function untilAborted(signal: AbortSignal, work: Promise<unknown>): Promise<unknown> {
  const ended = new Promise<never>((_done, fail) => {
    const end = () => fail(new Error("Generation cancelled"));
    // A signal that is already aborted doesn't fire the event again, so listening alone would miss
    // it.
    if (signal.aborted) end();
    else signal.addEventListener("abort", end, { once: true });
  });
  return Promise.race([work, ended]);
}

type Names = typeof SAMPLE_PEOPLE;

/** The names that the sample's people have in the story now. */
function namesIn({ persona, cast }: OfflineData): Names {
  // People are found by id, since their names can change. An empty name, or a member who is no
  // longer in the cast, falls back to the sample's name.
  const known = Object.entries(SAMPLE_PEOPLE).map(([id, name]) => [
    id,
    (id === "persona" ? persona.name : cast.find((member) => member.id === id)?.name) || name,
  ]);
  return Object.fromEntries(known) as Names;
}

/** Chooses the reply by the point of view. No reply decides what the persona does. */
function replyFor(pov: string, names: Names, isElaraThere: boolean, place: number): FixtureReply {
  // This comes before the question of presence, so the other side is told even when the persona's
  // scene lacks Elara.
  if (isSamePov(pov, "Other Side POV")) return { content: otherSide(names), events: [] };
  if (!isElaraThere) return { content: bystander(names), events: [] };
  // Place 4 gives 4 % 3 = 1, the second reply. The counter also moves on for replies from outside
  // the cycle, so those skip a place in it.
  const { content, event } = CYCLE[place % CYCLE.length] ?? CYCLE[0];
  const text = content(names);
  // `explicit` is one of the two kinds of evidence that `isCertain` accepts. With another kind,
  // committing the reply would establish nothing.
  return {
    content: isSamePov(pov, "Mixed POV") ? `${text}\n${privateThought(names)}` : text,
    events: [{ ...event, evidence: "explicit" }],
  };
}

/**
 * The order matters: the second reply sets the same key as the first, and the later value wins.
 * Once both are committed, `presence:corin` is `false`.
 */
const CYCLE: readonly [SampleReply, SampleReply, SampleReply] = [
  {
    content: ({ elara, corin }) =>
      `*A knock, twice, on the garden door. It opens before anybody answers, and ${corin} stands there with rain on his shoulders and his hat already in his hand.*
“Forgive me. I was told that I should be late, and I have never managed it.”
*${elara} looks from him to the letter. She covers the seal with her hand, and leaves it to you whether he is asked to sit.*`,
    event: { key: "presence:corin", value: true },
  },
  {
    content: ({ elara }) =>
      `*Steps on the gravel outside. They come near, slow down beside the door, and go on along the wall until the rain has them again.*
*${elara} lets out a breath.*
“Nobody else is expected tonight,” *she says.* “I made sure of that. I thought I had.”`,
    event: { key: "presence:corin", value: false },
  },
  {
    // The prefix `time:` makes `fillBible` put this fact into the story timeline instead of the
    // current state.
    content: ({ elara }) =>
      `*By the next morning the rain has gone. The panes are white with light, and the lamp on the iron table has burnt itself out.*
*${elara} has packed a small bag: gloves, a candle, the scissors. The letter lies beside it, still closed.*
“The archive opens at eight,” *she says.* “If you still want to know.”`,
    event: { key: "time:phase", value: "Early morning" },
  },
];

/**
 * The text is a function, because the names are known only when the reply is written. `replyFor`
 * adds the evidence.
 */
interface SampleReply {
  content(names: Names): string;
  event: Omit<VariantEvent, "evidence">;
}

const otherSide = ({ persona, elara, tobias }: Names): string =>
  `*On the far side of the house, ${elara} stops at the potting bench. How little she knows: a seal, a date, a name that might be a warning.*
“You saw who brought it,” *she says to ${tobias}.*
*He ties up one more vine before he answers.* “I saw a coat.”
*What ${persona} will do with the letter, neither of them can say, and neither of them decides it.*`;

const bystander = ({ persona }: Names): string =>
  `*Somebody crosses the glasshouse with a watering can, nods as one nods to strangers, and waters the ferns that need it least.*
“They’ll be back or they won’t,” *the stranger says to nobody in particular.*
*The path to the garden door is free, and so is the chair by the table. Where this goes is up to ${persona}.*`;

const privateThought = ({ persona, elara }: Names): string =>
  `*${elara} hopes, and keeps it to herself, that tonight will not have to end with a goodbye. Nothing in her face tells ${persona} so.*`;
