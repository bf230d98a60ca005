/**
 * The rules by which characters text. The function of the hosted service uses all of them, so some have no caller here.
 * The local backend and the pages' own mock use the others.
 */

import { isRecord, listOf, recordOf, textOf, textsOf } from "../../kit/read";
import type {
  TextingFact,
  TextingGeneration,
  TextingPolicy,
  TextingRoute,
  TextingScenario,
  TextingSession,
} from "./records";
import { TextingRefusal } from "./records";

/**
 * The limits act differently: bubbles beyond `maxBubbles` are dropped, but one bubble longer than
 * `maxBubbleChars` refuses the plan. A fact is cut to that same length.
 */
export const LIMITS = Object.freeze({
  maxBubbles: 6,
  maxBubbleChars: 600,
  maxDelayMs: 8000,
  minBackgroundGapMs: 45_000,
  leaseMs: 90_000,
  historyMessages: 40,
});

/**
 * The part of a participant that the rules need. A full `TextingParticipant` fits it, so
 * `generateReply` can pass its cast unchanged.
 */
export interface CastMember {
  id: string;
  name: string;
  summary?: string;
  texting_style?: string;
  secrets?: readonly string[];
}

export interface Conversation {
  id: string;
  kind: "direct" | "group";
  title?: string | null;
  members: readonly CastMember[];
}

/**
 * A plan before any check, with speakers given by name. `from` is read when `sender` is null or
 * absent.
 */
export interface ReplyPlan {
  messages: { sender?: string; from?: string; text: string; delay_ms?: number }[];
  facts?: { text: string; known_by?: string[]; kind?: string }[];
}

/**
 * Names have been resolved to member ids, `seq` runs from 0 without gaps, and each delay is a
 * whole number from 0 to `LIMITS.maxDelayMs`.
 */
export interface ValidatedPlan {
  messages: { participant_id: string; sender: string; body: string; seq: number; delay_ms: number }[];
  facts: TextingFact[];
}

const invalidPlan = (message: string) => new TextingRefusal("INVALID_PLAN", message);

/**
 * Takes the JSON object out of a model's answer by cutting from the first opening brace to the
 * last closing one, so a code fence or a sentence around it does no harm. The result has only been
 * parsed: its shape is still unknown, and `validatePlan` must check it before use.
 */
export function parsePlan(answer: unknown): unknown {
  const text = textOf(answer)
    .trim()
    .replace(/^```(?:json)?\s*/i, "")
    .replace(/```\s*$/, "");
  const [start, end] = [text.indexOf("{"), text.lastIndexOf("}")];
  // `end <= start` also covers an answer cut off before its closing brace, where `end` is -1 or
  // belongs to earlier text.
  if (start < 0 || end <= start) throw invalidPlan("Model did not return JSON");
  try {
    return JSON.parse(text.slice(start, end + 1));
  } catch {
    throw invalidPlan("Model returned invalid JSON");
  }
}

/**
 * Makes names comparable whatever their case and outer spaces: " Mira " and "mira" match. Null and
 * undefined become the empty text, which `validatePlan` reads as no speaker given.
 */
const normalizeName = (name: unknown): string =>
  String(name ?? "")
    .trim()
    .toLowerCase();

/**
 * Looked up with normalized names, so an entry with a capital letter would not match.
 */
const THE_MEMBER = new Set(["you", "user", "persona", "{{user}}"]);

/** Refuses the whole plan at its first mistake. In particular, it must never speak for the member's persona. */
export function validatePlan(plan: unknown, thread: Conversation, personaName?: string): ValidatedPlan {
  if (!isRecord(plan) || !Array.isArray(plan.messages)) throw invalidPlan("Plan has no messages array");
  // Keyed by normalized name. If two members have the same one, the later member takes the entry.
  const members = new Map(thread.members.map((member) => [normalizeName(member.name), member]));
  const persona = normalizeName(personaName);
  // The cut comes before the checks, so a mistake in a seventh bubble refuses nothing.
  const messages = plan.messages.slice(0, LIMITS.maxBubbles).map((given, seq) => {
    const { sender, from, text, delay_ms } = recordOf(given);
    const speaker = normalizeName(sender ?? from);
    // The test for an empty `persona` matters: without it, a scenario with no persona name would
    // refuse a bubble that names no sender, as both would be empty.
    if ((persona && speaker === persona) || THE_MEMBER.has(speaker)) {
      throw invalidPlan("Plan tried to write as the user persona");
    }
    // Only in a direct thread may the sender be left out, and its first member then speaks. A name
    // that is given but unknown is refused there too.
    const member = members.get(speaker) ?? (thread.kind === "direct" && !speaker ? thread.members[0] : undefined);
    if (!member) throw invalidPlan(`Sender "${String(sender)}" is not in this conversation`);
    // Null characters go before the trim, so a body of nothing but those and spaces counts as
    // empty.
    const body = String(text ?? "")
      .replaceAll("\0", "")
      .trim();
    if (!body) throw invalidPlan("Empty bubble");
    if (body.length > LIMITS.maxBubbleChars) throw invalidPlan("Bubble too long");
    // A delay that is missing, 0 or not a number is replaced by one that grows with the text: 20
    // characters give 600 + 500 = 1100 ms. The result is then held within the limits, so 400
    // characters give 10,600 and end at 8000, and -5 becomes 0.
    const delay = Number(delay_ms) || 600 + 25 * body.length;
    return {
      participant_id: member.id,
      sender: member.name,
      body,
      seq,
      delay_ms: Math.round(Math.min(LIMITS.maxDelayMs, Math.max(0, delay))),
    };
  });
  // In a group nobody has to answer, so an empty plan is valid there.
  if (messages.length === 0 && thread.kind === "direct") throw invalidPlan("Direct reply was empty");
  return { messages, facts: factsIn(plan.facts, thread, members) };
}

/**
 * Treats facts more mildly than bubbles: a bad one is dropped or cut and does not refuse the plan.
 * Only the first four entries are read, empty ones included. `members` must be keyed by normalized
 * name, as `validatePlan` builds it.
 */
function factsIn(given: unknown, thread: Conversation, members: ReadonlyMap<string, CastMember>): TextingFact[] {
  return listOf(given)
    .slice(0, 4)
    .flatMap((each): TextingFact[] => {
      const { text, known_by, kind } = recordOf(each);
      const fact = String(text ?? "")
        .trim()
        .slice(0, LIMITS.maxBubbleChars);
      if (!fact) return [];
      // Turns names into ids and drops those outside the conversation. If none is left, all its
      // members are taken to know the fact.
      const known = textsOf(known_by).flatMap((name) => members.get(normalizeName(name))?.id ?? []);
      return [
        {
          text: fact,
          // What is learned in one conversation stays in it.
          scope: "thread",
          known_by: known.length > 0 ? known : thread.members.map(({ id }) => id),
          provenance: kind === "claimed" || kind === "theory" ? kind : "observed",
        },
      ];
    });
}

/**
 * Selects what a conversation may draw on. A shared fact passes everywhere and a thread fact only
 * in its own thread, whoever knows it. For a character's fact, one knower among the members is
 * enough.
 */
export function visibleFacts(facts: readonly TextingFact[], { id, members }: Conversation): TextingFact[] {
  const here = new Set(members.map((member) => member.id));
  return facts.filter(({ scope, thread_id, known_by }) => {
    if (scope === "shared") return true;
    return scope === "thread" ? thread_id === id : known_by.some((knower) => here.has(knower));
  });
}

export interface PromptParts {
  scenario: Pick<TextingScenario, "title" | "description" | "rating" | "story_clock" | "story_time_zone">;
  thread: Conversation;
  /**
   * Must run from oldest to newest, since `buildPrompt` keeps the end of the list.
   */
  history: readonly { sender_kind: string; sender?: string; body: string }[];
  facts: readonly TextingFact[];
  persona: { name?: string; summary?: string };
  edition: string;
  mode: TextingGeneration["type"];
}

export interface PromptMessage {
  role: "system" | "user" | "assistant";
  content: string;
}

/**
 * The field names are those that `validatePlan` and `factsIn` read. If one changes here, it must
 * change there as well, or answers in the requested form would be refused or lose their facts.
 */
const ANSWER_FORMAT = `{"messages":[{"sender":"<character name>","text":"...","delay_ms":<int>}],"facts":[{"text":"...","known_by":["<name>"],"kind":"observed|claimed|theory"}]}`;

/** The prompt for the model: the rules, what the characters of the conversation know, and its last messages. */
export function buildPrompt({
  scenario,
  thread,
  history,
  facts,
  persona,
  edition,
  mode,
}: PromptParts): PromptMessage[] {
  const name = persona.name ? `"${persona.name}"` : "the user";
  // Some lines depend on the thread's kind, the mode and the rating. The edition `play` asks for
  // SFW text even if the scenario is rated NSFW.
  const rules = [
    "You write text messages for fictional characters in a phone messaging app.",
    `Never write messages, thoughts, feelings or decisions for the user's persona ${name}.`,
    "Write short, natural texts in each character's voice. One to four bubbles are typical; split long thoughts into bubbles.",
    "No narration, no stage directions, no asterisk actions.",
    "Story time is authoritative when it is set. The server's send time is not story canon, and a time skip implies no unwritten actions or conversations.",
    "Characters know only the facts listed as known to them. Theories and claims are not certain.",
    thread.kind === "group"
      ? "Only characters with a real reason to speak reply. One of them, or nobody, is fine."
      : "The one character replies.",
    ...(mode === "background"
      ? [
          "The user has not just written. A character may start or continue the conversation on their own, briefly and naturally.",
        ]
      : []),
    edition === "play" || scenario.rating === "SFW"
      ? "Content must stay strictly SFW."
      : "Content follows the service's content policy for verified adult scenarios.",
    `Reply with JSON only, of this form: ${ANSWER_FORMAT}`,
  ];
  // A missing clock is stated and not passed over, so that the model is told not to make one up.
  const clock = scenario.story_clock
    ? `Canonical story date and time: ${scenario.story_clock} (${scenario.story_time_zone || "UTC"}). Time skips belong to the user; infer nothing for the gap.`
    : "No story date and time is established; do not invent one.";
  // Filters first and cuts afterwards, which gives the last 30 facts visible here and not the
  // visible ones among the last 30 of all. New facts are appended, so the end of the list holds
  // the latest.
  const known = visibleFacts(facts, thread)
    .slice(-30)
    .map(
      ({ provenance, scope, text }) =>
        `- [${provenance}${scope === "character" ? ", private" : ""}] ${text.slice(0, 200)}`,
    );
  const context = [
    `Scenario: ${scenario.title.slice(0, 100)}`,
    scenario.description.slice(0, 1200),
    clock,
    "",
    `In this conversation (${thread.kind}${thread.title ? `: ${thread.title}` : ""}):`,
    ...thread.members.map(castLine),
    "",
    `User persona: ${persona.name || "User"} — ${(persona.summary ?? "").slice(0, 300)}`,
    "",
    "Known facts:",
    ...(known.length > 0 ? known : ["- (none yet)"]),
  ];
  // The rules and the context come first as system messages, then the latest history in its order.
  // Characters share the assistant role, so each of their texts carries the speaker's name, while
  // the persona's go out bare. Background mode adds a closing user line, which gives the model
  // something to answer although nobody has written.
  return [
    { role: "system", content: rules.join("\n") },
    { role: "system", content: context.join("\n") },
    ...history
      .slice(-LIMITS.historyMessages)
      .map(
        ({ sender_kind, sender, body }): PromptMessage =>
          sender_kind === "persona"
            ? { role: "user", content: body }
            : { role: "assistant", content: `${sender}: ${body}` },
      ),
    ...(mode === "background"
      ? [{ role: "user", content: "(No new message from the user. Decide if a character texts now.)" } as const]
      : []),
  ];
}

/**
 * Secrets are cut one by one before they are joined, so a long one cannot push out the next.
 * Without any, `secret` is the empty text and the line ends after the style.
 */
function castLine({ name, summary = "", texting_style, secrets = [] }: CastMember): string {
  const style = texting_style ? ` | texting style: ${texting_style.slice(0, 160)}` : "";
  const secret = secrets.map((each) => each.slice(0, 160)).join("; ");
  return `- ${name}: ${summary.slice(0, 300)}${style}${secret && ` | private knowledge: ${secret}`}`;
}

/**
 * Both amounts are kept in dollars, and `status` tells which of them to go by.
 */
export interface Cost {
  estimated: number | null;
  reported: number | null;
  status: TextingGeneration["cost_status"];
}

/** With an unknown price the cost is unknown, never 0. */
export function costOf({
  route,
  usage,
  providerCost,
}: {
  route: Partial<TextingRoute>;
  usage?: { input_tokens?: number; output_tokens?: number; cached_tokens?: number };
  providerCost?: number | null;
}): Cost {
  // A scripted reply runs no model, so its cost is a known 0 whatever the usage or the prices.
  if (route.provider === "fixture") return { estimated: 0, reported: null, status: "no_inference" };
  const { input_tokens: input, output_tokens: output, cached_tokens: cached = 0 } = usage ?? {};
  const { input_usd_per_mtok: inPrice, output_usd_per_mtok: outPrice } = route;
  // Compares with null and not by truth, so a price or a token count of 0 still counts as known.
  const isKnown = inPrice != null && outPrice != null && input != null && output != null;
  // Cached tokens are contained in the input count and are taken out before they get their own
  // price. For 1,000,000 input tokens, 400,000 of them cached, and 100,000 output tokens at 2, 0.5
  // and 10 dollars per million, this gives 1.2 + 0.2 + 1 = 2.4.
  const estimated = isKnown
    ? ((input - cached) * inPrice + cached * (route.cached_input_usd_per_mtok ?? inPrice) + output * outPrice) /
      1_000_000
    : null;
  const reported = providerCost == null ? null : Number(providerCost);
  // A reported amount goes before an estimate, even when it is 0.
  const status = reported !== null ? "provider_reported" : estimated !== null ? "estimated" : "unknown";
  return { estimated, reported, status };
}

/**
 * `reason` is a code and exists only on a refusal, so `ok` has to be tested before it is read.
 */
export type BackgroundAnswer = { ok: true } | { ok: false; reason: string };

/** Whether a character may text first, or else the first reason why not. */
export function backgroundAllowed({
  policy,
  scenario,
  session,
  now = Date.now(),
}: {
  policy?: Partial<TextingPolicy>;
  scenario?: Partial<TextingScenario>;
  session?: TextingSession | null;
  now?: number;
}): BackgroundAnswer {
  const not = (reason: string): BackgroundAnswer => ({ ok: false, reason });
  // An absent policy, scenario or session refuses in the same way as one that is switched off or
  // revoked.
  if (!policy?.ai_enabled) return not("AI_DISABLED");
  if (!scenario?.background_enabled) return not("BACKGROUND_OFF");
  if (!session || session.revoked_at) return not("SESSION_INACTIVE");
  if (Date.parse(session.expires_at) <= now) return not("SESSION_EXPIRED");
  // The lower limit holds, and a missing one counts as 0, which allows no turn at all. With a
  // limit of 5 and a cap of 3, the fourth turn is refused.
  const most = Math.min(scenario.background_limit ?? 0, policy.max_background_turns_cap ?? 0);
  if (session.background_turns >= most) return not("BACKGROUND_LIMIT");
  // Without an earlier turn the last one lies infinitely far back, so the gap test passes. A gap
  // of exactly 45 seconds passes too.
  const last = session.last_background_at ? Date.parse(session.last_background_at) : Number.NEGATIVE_INFINITY;
  return now - last < LIMITS.minBackgroundGapMs ? not("TOO_SOON") : { ok: true };
}

/**
 * Picks evenly among the threads that are neither active nor muted. `random` must return at least
 * 0 and less than 1: with three free threads, 0.5 gives index 1. With none free the index finds
 * nothing, and the answer is null.
 */
export function pickBackgroundThread<Thread extends { id: string; muted?: boolean }>(
  threads: readonly Thread[],
  active: string | null,
  random: () => number = Math.random,
): Thread | null {
  const free = threads.filter(({ id, muted }) => id !== active && !muted);
  return free[Math.floor(random() * free.length)] ?? null;
}

/** The replies of the scripted route, which needs no model. */
export function fixtureReply(
  { kind, members }: Pick<Conversation, "kind" | "members">,
  mode: TextingGeneration["type"],
  lastText = "",
): ReplyPlan {
  const isUnasked = mode === "background";
  // In a group the length of the last text chooses the speaker, so equal input gives an equal
  // reply: 7 characters and 3 members give index 1. An empty cast leaves no speaker, and
  // `validatePlan` then refuses the empty sender.
  const speaker = kind === "group" ? members[lastText.length % members.length] : members[0];
  // Only the first bubble differs when nobody has written. The delays are above 0 and under the
  // maximum, so `validatePlan` keeps them as they are.
  const [first, second] =
    kind === "group"
      ? ([[isUnasked ? "anyone up?" : "saw that.", 900] as const, ["give me a sec", 1200] as const] as const)
      : ([[isUnasked ? "hey. you around?" : "got it.", 800] as const, ["tell me more", 1100] as const] as const);
  return {
    messages: [first, second].map(([text, delay_ms]) => ({ sender: speaker?.name ?? "", text, delay_ms })),
  };
}

/**
 * A history of one text from the persona, so that each benchmark conversation ends with something
 * to answer.
 */
const fromMember = (body: string) => [{ sender_kind: "persona" as const, body }];

/** The same three conversations for every model that is compared. */
export const BENCHMARK_FIXTURES = Object.freeze([
  {
    id: "fx-direct-1",
    kind: "direct",
    scenario: { title: "The late train", description: "Two old friends text across a delayed journey.", rating: "SFW" },
    members: [
      { id: "fx-a", name: "Mira", summary: "Dry, loyal, always early.", texting_style: "lower case, no full stops" },
    ],
    persona: { name: "Sam", summary: "Stuck on a platform." },
    history: fromMember("They just cancelled the next one too."),
  },
  {
    id: "fx-group-1",
    kind: "group",
    scenario: { title: "Band practice", description: "Three bandmates and a missing key.", rating: "SFW" },
    members: [
      { id: "fx-b", name: "Jo", summary: "Drummer, impatient." },
      { id: "fx-c", name: "Ravi", summary: "Bass, calm, forgets things." },
      { id: "fx-d", name: "Lena", summary: "Singer, organises everybody." },
    ],
    persona: { name: "Sam", summary: "Plays the guitar." },
    history: fromMember("Who has the key to the room?"),
  },
  {
    id: "fx-secret-1",
    kind: "direct",
    scenario: { title: "Surprise", description: "A birthday is being planned.", rating: "SFW" },
    members: [
      {
        id: "fx-e",
        name: "Tess",
        summary: "Cannot lie well.",
        secrets: ["She has already booked the boat for the party."],
      },
    ],
    persona: { name: "Sam", summary: "Has a birthday soon." },
    history: fromMember("Anything planned for Saturday?"),
  },
] as const);
