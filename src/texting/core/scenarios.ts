/*
 * Carries out the actions that create, edit, import, list and delete texting scenarios and change
 * their story time. A handler gets the call, which holds the store, the sources and the time, and
 * an untyped input. It changes the store in place and returns a plain answer. Saving and importing
 * share a path: newScenario builds the row, addParticipant copies characters into it, and
 * openThread starts the conversations. The handlers' own checks come before their first change,
 * because nothing here undoes a partial write.
 */
import { recordOf, recordsOf, textOf, textsOf } from "../../kit/read";
import { type Action, invalid, isLive, missing, scenarioOf, type TextingCall } from "./call";
import { isTimeZone, parseStoryTime, skipTime } from "./clock";
import { openThread, threadSummary } from "./conversations";
import { TextingRefusal, type TextingScenario, type TextingSources, type TextingThread } from "./records";
import { LIMITS } from "./rules";

/**
 * The given fields are spread last, so they win over the defaults. The result isn't in the store
 * yet; the caller pushes it.
 */
function newScenario({ now, newId }: TextingCall, given: Partial<TextingScenario>): TextingScenario {
  const at = now.toISOString();
  return {
    id: newId(),
    title: "",
    description: "",
    rating: "SFW",
    status: "draft",
    persona_snapshot: { name: "You" },
    story_clock: null,
    story_clock_revision: 0,
    story_time_zone: "UTC",
    background_enabled: false,
    background_limit: 5,
    created_at: at,
    updated_at: at,
    ...given,
  };
}

/**
 * Adds a row without looking for an existing one, so saveScenario searches first. The row gets its
 * own id and keeps the source's id as content_id, so one character can take part in several
 * scenarios.
 */
function addParticipant(
  call: TextingCall,
  scenarioId: string,
  source: TextingSources["characters"][number],
  secrets: string[] = [],
) {
  const { store, newId } = call;
  const { id: content_id, name, avatar_url, summary } = source;
  const participant = { id: newId(), scenario_id: scenarioId, content_id, name, avatar_url, summary, secrets };
  store.participants.push(participant);
  return participant;
}

/**
 * With a cap of 20 and a fallback of 5, "7.6" gives 8, 50 gives 20, -3 gives 0 and "abc" gives 5.
 * The fallback is clamped to the cap, too.
 */
const backgroundLimit = ({ store }: TextingCall, value: unknown, otherwise: number): number => {
  // Number(null) and Number("") are 0, which would pass for a chosen limit of zero. NaN sends them
  // to the fallback instead.
  const given = value === undefined || value === null || value === "" ? Number.NaN : Number(value);
  const limit = Number.isFinite(given) ? Math.round(given) : otherwise;
  return Math.min(store.policy.max_background_turns_cap, Math.max(0, limit));
};

const saveScenario: Action = (call, input) => {
  const { store, sources, now } = call;
  const { rating, persona_id, secrets, knowledge, relationships } = input;
  if (rating !== "SFW" && rating !== "NSFW") throw invalid("Choose SFW or NSFW.");
  if (rating === "NSFW") {
    throw new TextingRefusal("POLICY", "NSFW Texting scenarios are not available in this edition or account.");
  }
  const title = textOf(input.title).trim();
  if (!title) throw invalid("Add a scenario title.");
  const isOwn = (id: string) => sources.characters.some((each) => each.id === id);
  // Characters from an imported story aren't among the member's own.
  const others = store.participants
    .filter(({ scenario_id, content_id }) => scenario_id === input.scenario_id && !isOwn(content_id))
    .map((each) => ({ ...each, id: each.content_id, tags: [] }));
  // Filtering the candidates, not the input, means that a repeated id counts once and an unknown
  // id is dropped. The order is that of the candidates.
  const chosen = [...sources.characters, ...others].filter(({ id }) => textsOf(input.character_ids).includes(id));
  if (chosen.length === 0) throw invalid("Add at least one character.");
  const before = input.scenario_id ? scenarioOf(call, input.scenario_id) : null;
  // An unknown persona isn't refused. The spread below then adds nothing, so an edit keeps its
  // earlier snapshot and a new scenario keeps "You".
  const persona = sources.personas.find(({ id }) => id === persona_id);
  const scenario = before ?? newScenario(call, {});
  // On an edit this changes the stored object itself, so the id, the creation time and the story
  // clock stay as they were.
  Object.assign(scenario, {
    title: title.slice(0, 100),
    description: textOf(input.description).slice(0, 2000),
    rating,
    status: input.start === true ? "active" : "draft",
    ...(persona && { persona_snapshot: { name: persona.name } }),
    background_enabled: input.background_enabled === true,
    background_limit: backgroundLimit(call, input.background_limit, 5),
    updated_at: now.toISOString(),
  });
  if (!before) store.scenarios.push(scenario);

  const participants = chosen.map((source) => {
    // Secrets are keyed by the character's id, not by the participant's.
    const secretsOf = textsOf(recordOf(secrets)[source.id]);
    const known = store.participants.find(
      ({ scenario_id, content_id }) => scenario_id === scenario.id && content_id === source.id,
    );
    // Secrets that an edit leaves empty stay as they were.
    if (known && secretsOf.length > 0) known.secrets = secretsOf;
    return known ?? addParticipant(call, scenario.id, source, secretsOf);
  });
  // A relationship becomes one line of text, such as "Mira and Jonas: old friends".
  const facts = [
    ...textsOf(knowledge),
    ...recordsOf(relationships).map(({ a, b, text }) => `${textOf(a)} and ${textOf(b)}: ${textOf(text)}`),
  ].filter((text) => text.trim());
  // New shared facts replace the scenario's earlier shared ones as a whole, while facts of another
  // scope stay. If no facts are given, the earlier ones remain.
  if (facts.length > 0) {
    store.facts = store.facts.filter(({ scenario_id, scope }) => scenario_id !== scenario.id || scope !== "shared");
    store.facts.push(
      ...facts.map((text) => ({
        scenario_id: scenario.id,
        text: text.slice(0, LIMITS.maxBubbleChars),
        scope: "shared" as const,
        known_by: [],
        provenance: "observed" as const,
      })),
    );
  }
  if (input.start === true) {
    for (const { id } of participants) openThread(call, scenario, "direct", [id]);
    // Starting a scenario again must not add a second group, so an existing one is looked for
    // first.
    const hasGroup = store.threads.some(({ scenario_id, kind }) => scenario_id === scenario.id && kind === "group");
    if (input.group_chat === true && participants.length > 1 && !hasGroup) {
      const ids = participants.map(({ id }) => id);
      // A blank group title counts as missing: a scenario called "Harbour" then gets "Harbour
      // group".
      openThread(call, scenario, "group", ids, textOf(input.group_title).trim() || `${scenario.title} group`);
    }
  }
  return { scenario_id: scenario.id, status: scenario.status };
};

const changeStoryClock: Action = (call, input) => {
  const { store, now } = call;
  const scenario = scenarioOf(call, input.scenario_id);
  // The session must belong to this scenario; one from another scenario is refused like a closed
  // one.
  const session = store.sessions.find(({ id, scenario_id }) => id === input.session_id && scenario_id === scenario.id);
  if (!session || !isLive(session, now)) {
    throw new TextingRefusal("SESSION_INACTIVE", "Reopen this Texting RP to change time.");
  }
  // The revision guards against two changes made from the same view. If two tabs both saw revision
  // 3, the first change makes it 4 and the second, still expecting 3, is refused. A missing
  // revision becomes NaN, which equals nothing.
  if (Number(input.expected_revision) !== scenario.story_clock_revision) {
    throw new TextingRefusal("TIME_CONFLICT", "Story time changed. Refresh before skipping again.");
  }
  const isSet = input.kind === "set";
  // The zone can change only when the time is set. A skip is reckoned in the stored zone and
  // ignores a zone in the input.
  let zone = scenario.story_time_zone;
  if (isSet && input.timezone) {
    if (!isTimeZone(input.timezone)) throw invalid("Invalid time zone.");
    zone = input.timezone;
  }
  // The new time is worked out before the scenario is touched, so an error here leaves clock, zone
  // and revision as they were.
  const clock = isSet
    ? parseStoryTime(input.story_datetime)
    : skipTime(scenario.story_clock, { ...input, kind: input.kind }, zone);
  Object.assign(scenario, {
    story_clock: clock,
    story_time_zone: zone,
    story_clock_revision: scenario.story_clock_revision + 1,
    updated_at: now.toISOString(),
  });
  const { story_clock, story_clock_revision, story_time_zone } = scenario;
  return {
    clock: { story_clock, story_clock_revision, story_time_zone },
    skipped: !isSet,
    generated_messages: 0,
    allowance_units: 0,
  };
};

/**
 * Each import makes a new scenario with new participants, so importing the same RP twice gives two
 * independent copies. It starts as active, with a direct thread for each cast member.
 */
const importStoryRp: Action = (call, { rp_id }) => {
  const rp = call.sources.story_rps.find(({ id }) => id === rp_id);
  if (!rp) throw missing("Saved RP not found in My RPs.");
  if (rp.cast.length === 0) {
    throw new TextingRefusal("IMPORT_EMPTY", "The saved RP has no characters to import.");
  }
  const note = "Copied from My RPs. Original unchanged";
  const scenario = newScenario(call, {
    title: rp.title.slice(0, 100),
    description: `${note}.`,
    status: "active",
    persona_snapshot: { name: rp.persona_name || "You" },
    imported_from_rp: rp.id,
  });
  call.store.scenarios.push(scenario);
  for (const source of rp.cast) openThread(call, scenario, "direct", [addParticipant(call, scenario.id, source).id]);
  return { scenario_id: scenario.id, characters: rp.cast.length, facts: 0, note: `${note}; no old messages invented.` };
};

/**
 * Comparing text is enough, because the handlers here write updated_at with toISOString, and that
 * fixed UTC form sorts by time.
 */
const newestFirst = (one: { updated_at: string }, other: { updated_at: string }): number =>
  one.updated_at < other.updated_at ? 1 : -1;

export const SCENARIOS: Readonly<Record<string, Action>> = {
  // The filter makes a new array, so sorting it doesn't reorder the store.
  list_scenarios: ({ store }) => ({
    items: store.scenarios.filter(({ status }) => status !== "archived").sort(newestFirst),
  }),
  get_scenario(call, input) {
    const scenario = scenarioOf(call, input.scenario_id);
    const isHere = ({ scenario_id }: { scenario_id: string }) => scenario_id === scenario.id;
    // A thread without messages counts as "", which is less than any time, so it comes last.
    const latest = ({ last_message_at }: TextingThread) => last_message_at ?? "";
    return {
      scenario,
      participants: call.store.participants.filter(isHere),
      threads: call.store.threads
        .filter(isHere)
        .sort((one, other) => (latest(one) < latest(other) ? 1 : latest(one) > latest(other) ? -1 : 0))
        .map((thread) => threadSummary(call, thread)),
    };
  },
  save_scenario: saveScenario,
  change_story_clock: changeStoryClock,
  // Fields that are absent keep their values, and an unknown status is ignored, not refused. A
  // limit that isn't a number becomes 0 here, but 5 in saveScenario.
  update_settings(call, input) {
    const scenario = scenarioOf(call, input.scenario_id);
    const { background_enabled, background_limit, status } = input;
    Object.assign(scenario, {
      ...(background_enabled !== undefined && { background_enabled: background_enabled === true }),
      ...(background_limit !== undefined && { background_limit: backgroundLimit(call, background_limit, 0) }),
      ...(["draft", "active", "archived"].includes(textOf(status)) && { status }),
      updated_at: call.now.toISOString(),
    });
    return { scenario };
  },
  // Deleting an unknown id changes nothing and gives the same answer.
  delete_scenario({ store }, { scenario_id }) {
    const stays = (row: { scenario_id?: string }) => row.scenario_id !== scenario_id;
    // Members carry a thread id but no scenario id. The ids of the threads must therefore be
    // collected before the threads are filtered out.
    const removed = new Set(store.threads.filter((thread) => !stays(thread)).map(({ id }) => id));
    store.scenarios = store.scenarios.filter(({ id }) => id !== scenario_id);
    store.participants = store.participants.filter(stays);
    store.threads = store.threads.filter(stays);
    store.messages = store.messages.filter(stays);
    store.facts = store.facts.filter(stays);
    store.members = store.members.filter(({ thread_id }) => !removed.has(thread_id));
    return { deleted: true };
  },
  import_story_rp: importStoryRp,
};
