/*
 * Checks the rules of the texting service without a network or a real model. Most tests call
 * single rules with small hand-made records and fixed times, so that limits can be tried exactly
 * at their edges. The last test runs whole actions on one store, where each step builds on what
 * the steps before it have stored.
 */
import { describe, expect, test } from "vitest";
import { textingAnswer } from "./actions";
import { skipTime } from "./clock";
import type { TextingFact, TextingSources } from "./records";
import {
  backgroundAllowed,
  buildPrompt,
  costOf,
  fixtureReply,
  parsePlan,
  pickBackgroundThread,
  validatePlan,
  visibleFacts,
} from "./rules";
import { newTextingStore } from "./store";

const mira = { id: "a", name: "Mira", summary: "Dry." };
const jo = { id: "b", name: "Jo", summary: "Loud." };
const direct = { id: "t", kind: "direct", title: null, members: [mira] } as const;
const group = { id: "g", kind: "group", title: "Band", members: [mira, jo] } as const;

// Parsing only finds the JSON in a model's answer. Validation then decides whether its content may
// be used in this conversation.
describe("a model's plan", () => {
  test("is found within other text", () => {
    expect(parsePlan('```json\nSure! {"messages":[]} \n```')).toEqual({ messages: [] });
    // Text without braces and braces without valid JSON give different messages.
    expect(() => parsePlan("hello")).toThrow("Model did not return JSON");
    expect(() => parsePlan("{hello}")).toThrow("Model returned invalid JSON");
  });

  // Senders are compared without regard to case: " YOU " and "sam" both mean the member, who is
  // called Sam here. A missing sender is refused in a group. The text of 601 characters is one
  // over the limit.
  test.each([
    [{}, direct, "Plan has no messages array"],
    [{ messages: [{ sender: " YOU ", text: "x" }] }, direct, "Plan tried to write as the user persona"],
    [{ messages: [{ sender: "sam", text: "x" }] }, group, "Plan tried to write as the user persona"],
    [{ messages: [{ sender: "Eve", text: "x" }] }, group, 'Sender "Eve" is not in this conversation'],
    [{ messages: [{ text: "x" }] }, group, 'Sender "undefined" is not in this conversation'],
    [{ messages: [{ sender: "Mira", text: " \0" }] }, direct, "Empty bubble"],
    [{ messages: [{ sender: "Mira", text: "x".repeat(601) }] }, direct, "Bubble too long"],
    [{ messages: [] }, direct, "Direct reply was empty"],
  ])("is refused whole: %j", (plan, thread, message) => {
    expect(() => validatePlan(plan, thread, "Sam")).toThrow(message);
  });

  test("becomes bubbles with pauses, and facts that stay in their conversation", () => {
    // Eight messages are given, but the last two are empty. They raise no "Empty bubble" because
    // only the first six are used.
    const messages = Array.from({ length: 8 }, (_, at) => ({
      text: at < 6 ? "ten chars." : "",
      delay_ms: [0, 20_000, -5][at],
    }));
    const facts = [{ text: " Lamp lit ", known_by: ["nobody"], kind: "rumour" }, { text: "" }];
    const plan = validatePlan({ messages, facts }, direct, "Sam");
    // A delay of 0 or none becomes 850 for these ten characters, 20000 is cut to 8000, and -5
    // becomes 0.
    expect(plan.messages.map(({ delay_ms }) => delay_ms)).toEqual([850, 8000, 0, 850, 850, 850]);
    // The text is trimmed, the unknown name gives way to the conversation's member, and the
    // unknown kind becomes "observed". The empty fact is dropped.
    expect(plan.facts).toEqual([{ text: "Lamp lit", scope: "thread", known_by: ["a"], provenance: "observed" }]);
    // In a group everybody may stay silent, while a direct chat refuses an empty reply.
    expect(validatePlan({ messages: [] }, group).messages).toEqual([]);
    expect(fixtureReply(group, "group", "four").messages[0]?.sender).toBe("Mira");
  });
});

test("characters are told only what they can know", () => {
  const fact = (text: string, scope: "shared" | "thread" | "character", more = {}): TextingFact => ({
    text,
    scope,
    known_by: [],
    provenance: "observed",
    ...more,
  });
  // Mira is also in the group "g", but what was said there stays there. Jo's fact is hidden
  // because its known_by lacks Mira's id.
  const facts = [
    fact("all", "shared"),
    fact("here", "thread", { thread_id: "t" }),
    fact("elsewhere", "thread", { thread_id: "g" }),
    fact("hers", "character", { known_by: ["a"] }),
    fact("Jo has the key", "character", { known_by: ["b"] }),
  ];
  expect(visibleFacts(facts, direct).map(({ text }) => text)).toEqual(["all", "here", "hers"]);
  const scenario = {
    title: "Lamps",
    description: "",
    rating: "SFW",
    story_clock: null,
    story_time_zone: "UTC",
  } as const;
  const history = [
    { sender_kind: "persona", body: "Hi" },
    { sender_kind: "character", sender: "Mira", body: "Hey" },
  ];
  const prompt = buildPrompt({
    scenario,
    thread: direct,
    history,
    facts,
    persona: { name: "Sam" },
    edition: "direct",
    mode: "background",
  });
  // The persona's messages have the role "user" and the character's "assistant". In background
  // mode one more "user" entry follows the history, so the prompt doesn't end with the character's
  // own words.
  expect(prompt.map(({ role }) => role)).toEqual(["system", "system", "user", "assistant", "user"]);
  expect(prompt[1]?.content).toContain("- [observed, private] hers");
  expect(prompt[1]?.content).not.toContain("the key");
});

test("an unknown price never counts as 0", () => {
  const usage = { input_tokens: 1000, cached_tokens: 200, output_tokens: 500 };
  const route = { provider: "p", input_usd_per_mtok: 3, output_usd_per_mtok: 15 };
  // 1000 input tokens at 3 per million are 0.003, and 500 output tokens at 15 per million are
  // 0.0075. The cached tokens change nothing, as this route has no price of their own for them.
  expect(costOf({ route, usage }).estimated).toBeCloseTo(0.0105);
  expect(costOf({ route: { provider: "p" }, usage })).toEqual({ estimated: null, reported: null, status: "unknown" });
  // A reported cost of 0 is a known price and must not be treated like a missing one.
  expect(costOf({ route, usage, providerCost: 0 })).toMatchObject({ reported: 0, status: "provider_reported" });
});

test("characters text first only while the settings and the member's presence allow it", () => {
  const now = 1_000_000;
  // Every limit is met exactly: the session ends one millisecond from now, and the last background
  // turn was 45 seconds ago. A shift of one millisecond either way must therefore change the
  // answer.
  const session = {
    id: "s",
    scenario_id: "x",
    active_thread_id: null,
    expires_at: new Date(now + 1).toISOString(),
    revoked_at: null,
    background_turns: 2,
    last_background_at: new Date(now - 45_000).toISOString(),
  };
  const policy = { ai_enabled: true, max_background_turns_cap: 3 };
  const scenario = { background_enabled: true, background_limit: 10 };
  const answer = (change: Parameters<typeof backgroundAllowed>[0]) =>
    backgroundAllowed({ policy, scenario, session, now, ...change });
  expect(answer({})).toEqual({ ok: true });
  expect(answer({ now: now - 1 })).toEqual({ ok: false, reason: "TOO_SOON" });
  // The policy's cap of 3 wins over the scenario's higher limit of 10.
  expect(answer({ session: { ...session, background_turns: 3 } })).toEqual({ ok: false, reason: "BACKGROUND_LIMIT" });
  expect(answer({ now: now + 1 })).toEqual({ ok: false, reason: "SESSION_EXPIRED" });
  // Missing settings count as switched off.
  expect(answer({ policy: {}, scenario: {} })).toEqual({ ok: false, reason: "AI_DISABLED" });
});

test("characters never text first in a muted conversation, or in the one that is being read", () => {
  const threads = [{ id: "muted", muted: true }, { id: "free" }, { id: "read" }];
  // The lowest, a middle and a nearly highest random value must all pick the only conversation
  // that is left.
  const picked = [0, 0.5, 0.99].map((random) => pickBackgroundThread(threads, "read", () => random)?.id);
  expect(picked).toEqual(["free", "free", "free"]);
});

test("the story's clock moves forward in its own time zone, also when daylight saving begins", () => {
  const from = (clock: string, kind: string, zone = "UTC") => skipTime(clock, { kind }, zone);
  expect(from("2027-01-01T17:00:00.000Z", "next_evening")).toBe("2027-01-01T18:00:00.000Z");
  // At exactly 18:00 the evening has already begun, so the next one is tomorrow's.
  expect(from("2027-01-01T18:00:00.000Z", "next_evening")).toBe("2027-01-02T18:00:00.000Z");
  // In this night, Berlin's clocks go from two to three.
  expect(from("2027-03-27T20:00:00.000Z", "next_morning", "Europe/Berlin")).toBe("2027-03-28T06:00:00.000Z");
  // Before 1970 timestamps are negative, so midnight must be found by rounding down, not towards
  // zero.
  expect(from("1869-12-31T23:30:00.000Z", "next_morning")).toBe("1870-01-01T08:00:00.000Z");
  // Date.UTC would read the year 50 as 1950, so the clock has to set the full year separately.
  expect(from("0050-06-01T12:00:00.000Z", "next_day")).toBe("0050-06-02T12:00:00.000Z");
  // Year -43 is 44 BC, which Intl writes as year 44 with an era. The half second must survive
  // although the timestamp is negative.
  expect(from("-000043-03-14T12:00:00.500Z", "next_day")).toBe("-000043-03-15T12:00:00.500Z");
  expect(() => skipTime("2027-01-01T17:00:00.000Z", { kind: "minutes", minutes: 1.5 }, "UTC")).toThrow(
    "Invalid time skip.",
  );
  expect(() => skipTime(null, { kind: "next_day" }, "UTC")).toThrow("Set the story date and time first.");
});

test("a repeated send is stored and answered once, and a message is kept when the day's allowance is used up", () => {
  const store = newTextingStore();
  const sources: TextingSources = {
    characters: ["Mira", "Jo"].map((name) => ({ id: name, name, summary: "", tags: [], avatar_url: "" })),
    personas: [{ id: "p", name: "Sam", summary: "", is_default: true }],
    story_rps: [],
  };
  let made = 0;
  // Counts up, so that every id is different and the run is repeatable.
  const newId = () => {
    made += 1;
    return `id-${made}`;
  };
  const at = (seconds: number) => new Date(Date.UTC(2027, 0, 1, 12, 0, seconds));
  // Each call gets the same store, and time stands at second 0 unless a test step moves it.
  const ask = <Answer>(action: string, input = {}, now = at(0)) =>
    textingAnswer({ store, sources, now, newId, role: "founder" }, action, input) as Answer;

  const fields = { title: " Lamps ", rating: "SFW", character_ids: ["Mira", "Jo"], persona_id: "p", group_chat: true };
  expect(() => ask("save_scenario", { ...fields, rating: "" })).toThrow("Choose SFW or NSFW.");
  const { scenario_id } = ask<{ scenario_id: string }>("save_scenario", { ...fields, start: true });
  const { threads } = ask<{ threads: { id: string; kind: string; title: string }[] }>("get_scenario", { scenario_id });
  expect(threads.map(({ kind, title }) => [kind, title])).toContainEqual(["group", "Lamps group"]);
  const thread_id = threads.find(({ kind }) => kind === "direct")?.id;
  const send = { thread_id, text: "hi", idempotency_key: "key-12345", reply: true };
  type Sent = {
    sent: { id: string };
    reply: { messages: { body: string }[]; replay?: true } | null;
    reply_error?: { code: string };
  };
  const first = ask<Sent>("send", send);
  // The same key nine seconds later must find the first message and replay its reply.
  const second = ask<Sent>("send", send, at(9));
  expect(second.sent.id).toBe(first.sent.id);
  expect(second.reply).toMatchObject({ replay: true, messages: [{ body: "got it." }, { body: "tell me more" }] });
  // One sent message and two reply bubbles; the repeat has added none.
  expect(store.messages).toHaveLength(3);
  // The first reply has already used up an allowance of 1.
  store.policy.sim_allowance_daily = 1;
  const third = ask<Sent>("send", { ...send, idempotency_key: "key-67890" }, at(10));
  // The new key stores a fourth message, but its reply is refused.
  expect([third.reply, third.reply_error?.code, store.messages.length]).toEqual([null, "ALLOWANCE_EXHAUSTED", 4]);
  expect(() => ask("toString")).toThrow("Unknown action.");
});
