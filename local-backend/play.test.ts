/*
 * Runs the story functions against a real local server, from starting a story through turns,
 * repeated requests and learning to deleting and copying. One server and one member are shared,
 * and tests stay apart by starting their own stories; where service settings change or a member's
 * whole list is checked, a new member is used. A typical test acts through play, which ties the
 * calls to one story, then reads everything back with bundle. The outline function shrinks the
 * messages to one short line, so that a whole story can be compared at a glance.
 */
import { afterAll, beforeAll, describe, expect, test } from "vitest";
import type { Fields } from "./input";
import type { Message } from "./play/messages";
import { startBackend } from "./server";
import { localBackendAt, type TestMember } from "./testing";

/**
 * These three are filled by beforeAll, in this order, because the backend needs the server's
 * origin and the member needs the backend. The helpers below read them only when called, so they
 * must not be called while the file is still loading.
 */
let server: Awaited<ReturnType<typeof startBackend>>;
let backend: ReturnType<typeof localBackendAt>;
let member: TestMember;

beforeAll(async () => {
  server = await startBackend();
  backend = localBackendAt(server.origin);
  member = await backend.newMember();
});
afterAll(() => server.close());

/**
 * What get_rp_bundle answers. The keys of state are the doc_type values that save_state takes,
 * such as scene, knowledge or relationship.
 */
interface Bundle {
  conversation: Fields;
  messages: Message[];
  memories: Fields[];
  state: Record<string, Record<string, unknown>>;
}
/**
 * The user_message is the stored prompt. It is optional, and the tests read it only after a send.
 */
interface Generated {
  message: Message;
  user_message?: Message;
}

const SCENARIO = "The Light at Skerry Vor";
const bundle = (id: string) => backend.edge<Bundle>(member, "zeduzururizi-core", "get_rp_bundle", { id });
const messages = async (id: string) => (await bundle(id)).messages;
const newRp = () => backend.newRp(member, { scenario: SCENARIO, persona: "Mara" });

/** The calls with which the story page continues or changes a story. */
function play(rp_id: string) {
  // Each call gets a new client_request_id, so two calls count as two turns. The input is spread
  // last, which lets a test pass its own id to repeat a request. Continuing and rerolling leave
  // the content empty.
  const generate = (input: Fields) =>
    backend.edge<Generated>(member, "zeduzururizi-chat", "generate", {
      rp_id,
      content: "",
      client_request_id: crypto.randomUUID(),
      ...input,
    });
  // Takes the procedure's name first and the message later, so that the calls below differ only in
  // their name. Further arguments, such as the text of an edit, are added to the two ids.
  const rpc =
    (name: string) =>
    (p_message_id: unknown, more: Fields = {}) =>
      backend.rpc(member, name, { p_rp_id: rp_id, p_message_id, ...more });
  return {
    send: (content: string, more: Fields = {}) => generate({ content, ...more }),
    goOn: () => generate({ continue_without_user: true }),
    reroll: (reroll_of: unknown) => generate({ reroll_of }),
    select: rpc("zeduzururizi_select_response_v2"),
    edit: (id: unknown, p_content: string) => rpc("zeduzururizi_edit_from_here_app_v1")(id, { p_content }),
    deleteFrom: rpc("zeduzururizi_delete_from_here"),
  };
}

/**
 * A story as one line: p for a prompt, r for a reply, each with the number of the row that it answers. Rows that aren't
 * chosen are in brackets.
 */
function outline(rows: Message[]): string {
  // For example, an opening, a prompt without a parent and a reply to that prompt give "r p r2",
  // because the prompt is the second row. The numbers depend on the order of the rows, so the list
  // must be passed whole and as the bundle returned it.
  return rows
    .map(({ role, parent_message_id, is_selected }) => {
      // Gives -1 if the row has no parent or the parent isn't in the list; the row then gets no
      // number. Otherwise the index is raised by one, so counting starts at 1.
      const parent = rows.findIndex(({ id }) => id === parent_message_id);
      const row = (role === "user" ? "p" : "r") + (parent < 0 ? "" : parent + 1);
      return is_selected ? row : `(${row})`;
    })
    .join(" ");
}

test("a new RP has its scenario's scene, world, cast and opening, and each key starts only one", async () => {
  const [scenario] = await backend.sql("select id from zeduzururizi_creator_content where title = $1", [SCENARIO]);
  const persona = await backend.edge(member, "zeduzururizi-core", "create_persona", { persona: { name: "Mara" } });
  const start = () =>
    backend.edge(member, "zeduzururizi-start-rp", null, {
      scenario_id: scenario?.id,
      persona_id: persona.id,
      start_date: "1954-11-02",
      idempotency_key: "one start",
    });
  // Both requests run at the same time with the same key. Equal answers, including the rp_id, mean
  // that the second one did not start another RP.
  const [first, again] = await Promise.all([start(), start()]);
  expect(again).toEqual(first);

  const { conversation, messages, state } = await bundle(String(first.rp_id));
  expect(conversation).toMatchObject({ title: SCENARIO, persona_name: "Mara", reply_length: "Dynamic" });
  expect(outline(messages)).toBe("r");
  // The start date has to reach the scene twice: as text in the description and as the era. The
  // picture's address must begin with this server's origin.
  expect(state.scene).toMatchObject({
    description: expect.stringContaining("November 1954"),
    image_url: `${server.origin}/storage/v1/library/skerry-light.webp`,
    date: { mode: "Set a date", era: "1954-11-02" },
  });
  expect(state.world_bible).toMatchObject({
    locations: [
      { title: "The lamp room", description: expect.stringContaining("hundred and thirty-one steps") },
      { title: "The landing" },
    ],
    characters: [{ name: "Ines Halloran", content_id: expect.any(String), authorship: "manual" }],
    custom_entries: [],
  });
});

describe("turns", () => {
  test("are stored so that the page can tell them apart", async () => {
    const rp = await newRp();
    const { send, goOn, reroll, select } = play(rp);
    // The last row in the bundle, chosen or not. After a reroll this is the new alternative, which
    // is how the select steps find it.
    const latest = async () => (await messages(rp)).at(-1)?.id;
    // Each step continues the story that the previous one left, so the order can't change. A
    // reroll is added at the end, unselected, until select swaps it with the chosen row. A plain
    // continuation has no parent, so its first reroll points to the continuation itself, row 5.
    // The second reroll also gets r5 and not r6, although it was asked for on row 6: all the
    // alternatives share one parent.
    const steps: [string, () => Promise<unknown>, string][] = [
      ["send", () => send("Good evening."), "r p r2"],
      ["reroll", async () => reroll(await latest()), "r p r2 (r2)"],
      ["select", async () => select(await latest()), "r p (r2) r2"],
      ["continue", goOn, "r p (r2) r2 r"],
      ["reroll of a continuation", async () => reroll(await latest()), "r p (r2) r2 r (r5)"],
      ["select in a continuation", async () => select(await latest()), "r p (r2) r2 (r) r5"],
      ["and a second reroll of it", async () => reroll(await latest()), "r p (r2) r2 (r) r5 (r5)"],
      ["send after all that", () => send("And then?"), "r p (r2) r2 (r) r5 (r5) p r8"],
    ];
    for (const [step, act, expected] of steps) {
      await act();
      expect(outline(await messages(rp)), step).toBe(expected);
    }
  });

  test("can't be changed once there is a later one", async () => {
    const rp = await newRp();
    const { send, reroll, select, edit } = play(rp);
    const earlier = await send("One");
    const latest = await send("Two");
    const refused = { status: 409 };
    // The refusals concern the first turn, since a second one now follows it.
    await expect(reroll(earlier.message.id)).rejects.toMatchObject(refused);
    await expect(select(earlier.message.id)).rejects.toMatchObject(refused);
    await expect(edit(earlier.user_message?.id, "Changed")).rejects.toMatchObject(refused);
    // In the latest turn both rows can be edited, even the prompt that already has a reply. The
    // last two rows show that editing the prompt leaves its reply in place.
    await edit(latest.user_message?.id, "Two, but better");
    await edit(latest.message.id, "A reply of my own");
    expect((await messages(rp)).slice(-2).map(({ content }) => content)).toEqual([
      "Two, but better",
      "A reply of my own",
    ]);
  });

  test("name the people in the story, and follow a direction for one reply only", async () => {
    const { send } = play(await newRp());
    const directed = await send("Hello", { next_reply_directive: "Let the bell ring." });
    const next = await send("Hello again");
    // The s flag lets the dot match line breaks, so the two names may stand in different
    // paragraphs, as long as the character comes first.
    for (const { message } of [directed, next]) expect(message.content).toMatch(/Ines Halloran.*Mara/s);
    // Splitting gives two pieces only if the direction occurs exactly once in the reply.
    expect(directed.message.content.split("Let the bell ring.")).toHaveLength(2);
    expect(next.message.content).not.toContain("Let the bell ring.");
    expect(next.message.content).not.toBe(directed.message.content);
  });
});

describe("a repeated turn request", () => {
  // The tests of this group reuse one id, each in a new story. Their outlines hold only if a
  // repeated id is recognised within its own story and not across stories.
  const client_request_id = "the same attempt";

  test("returns what the first one stores, even while that is still running", async () => {
    const rp = await newRp();
    const { send } = play(rp);
    // Neither request waits for the other, so the second can arrive while the first is at work.
    // The third comes after both are done; one prompt and one reply must be all that is stored.
    const [first, again] = await Promise.all([send("Hi", { client_request_id }), send("Hi", { client_request_id })]);
    expect(again).toEqual(first);
    expect(await send("Hi", { client_request_id })).toEqual(first);
    expect(outline(await messages(rp))).toBe("r p r2");
  });

  // The last column is what the story holds after the failure: the prompt alone, the complete
  // turn, or just the opening. From each of these, the same request must end in the same complete
  // turn.
  test.each([
    ["the reply failed", { breakAt: "reply" }, "r p"],
    ["the answer got lost", { drop: "after" as const }, "r p r2"],
    ["the request got lost", { drop: "before" as const }, "r"],
  ])("completes the turn when %s", async (_, effects, meanwhile) => {
    const rp = await newRp();
    const { send } = play(rp);
    // Has to be set before the send that it should hit, and is limited to this member's calls. The
    // repeated send below succeeds, so the test relies on the fault being used up by then.
    await backend.fault({ call: "functions/zeduzururizi-chat", member: member.email, ...effects });
    await expect(send("Hi", { client_request_id })).rejects.toThrow();
    expect(outline(await messages(rp))).toBe(meanwhile);
    await send("Hi", { client_request_id });
    expect(outline(await messages(rp))).toBe("r p r2");
  });

  test("shows only its prompt while the reply is being written", async () => {
    const rp = await newRp();
    const writing = await backend.hold({
      call: "functions/zeduzururizi-chat",
      member: member.email,
      holdBefore: "reply",
    });
    // Not awaited yet, because it can't finish before the release. Waiting for arrived first makes
    // sure that the prompt is stored when the outline is read.
    const sent = play(rp).send("Hi", { client_request_id });
    await writing.arrived();
    expect(outline(await messages(rp))).toBe("r p");
    await writing.release();
    expect((await sent).message.role).toBe("assistant");
    expect(outline(await messages(rp))).toBe("r p r2");
  });

  test("does not reply a second time when the story has answered in the meantime", async () => {
    const rp = await newRp();
    const { send, goOn } = play(rp);
    await backend.fault({ call: "functions/zeduzururizi-chat", member: member.email, breakAt: "reply" });
    await expect(send("Hi", { client_request_id })).rejects.toThrow();
    // The failed send left its prompt open, and continuing answers it: the reply is r2, not a
    // plain r. The repeated send must then return this reply and add no other.
    const { message } = await goOn();
    expect((await send("Hi", { client_request_id })).message).toEqual(message);
    expect(outline(await messages(rp))).toBe("r p r2");
  });
});

test("a stricter service can refuse or ignore repeated keys, cut lists and drop unknown fields", async () => {
  const other = await backend.newMember();
  const [scenario] = await backend.sql("select id from zeduzururizi_creator_content where title = $1", [SCENARIO]);
  const persona = await backend.edge(other, "zeduzururizi-core", "create_persona", { persona: { name: "Mara" } });
  const given = { scenario_id: scenario?.id, persona_id: persona.id, start_date: "1954-11-02", idempotency_key: "one" };
  const start = async () => String((await backend.edge(other, "zeduzururizi-start-rp", null, given)).rp_id);
  const rp_id = await start();
  // The settings are tied to this new member's address, so the shared member's tests keep the
  // usual behaviour.
  await backend.settings({ repeatedKeys: "refused" }, other.email);
  await expect(start()).rejects.toMatchObject({ status: 409 });
  await backend.settings({ repeatedKeys: "ignored", longestList: 1, forgottenFields: ["extra"] }, other.email);
  // With repeated keys ignored, the same input starts a second RP. There are now two, but lists
  // are cut to one entry, so list_rps shows one.
  expect(await start()).not.toBe(rp_id);
  expect(await backend.edge(other, "zeduzururizi-core", "list_rps")).toHaveLength(1);

  for (const title of ["One", "Two"])
    await backend.edge(other, "zeduzururizi-write", "add_memory", { rp_id, memory: { title } });
  const payload = { notes: "Dry.", extra: "?" };
  await backend.edge(other, "zeduzururizi-core", "save_state", { rp_id, doc_type: "scene", payload });
  const { memories, state } = await backend.edge<Bundle>(other, "zeduzururizi-core", "get_rp_bundle", { id: rp_id });
  expect([memories.map(({ title }) => title), state.scene]).toEqual([["One"], { notes: "Dry." }]);
});

/**
 * A story of two turns that has learned something from its second reply. The member has written or protected some of
 * it.
 */
async function learnedStory() {
  const rp = await newRp();
  const { send } = play(rp);
  await send("One");
  const source = await send("Two");
  // Three kinds of entry come from the same reply: one written by hand, one automatic, and one
  // automatic with a locked title. They differ only in what should protect them from deletion.
  const learned = (title: string, lockedFields: string[] = []) => ({
    ...{ title, lockedFields, sourceVariantId: source.message.id },
    authorship: title === "manual" ? title : "automatic",
  });
  const rows = [learned("manual"), learned("automatic"), learned("protected", ["title"])];
  await backend.edge(member, "zeduzururizi-core", "save_state", {
    rp_id: rp,
    doc_type: "knowledge",
    payload: { facts: rows, note: "kept" },
  });
  // Protection may stand under either of two names, and a lock set to false must not count. So of
  // the three items below, the second is the unprotected one.
  const locked = (name: string, isLocked: boolean) => ({
    sourceVariantId: source.message.id,
    [name]: { role: isLocked },
  });
  await backend.edge(member, "zeduzururizi-core", "save_state", {
    rp_id: rp,
    doc_type: "relationship",
    payload: { items: [locked("locks", true), locked("locks", false), locked("lockFields", true)] },
  });
  await backend.sql("insert into rp_documents (rp_id, doc_type, payload) values ($1, 'activity', $2)", [
    rp,
    { items: [{ id: "1", status: "completed", sourceVariantId: source.message.id }] },
  ]);
  for (const { title, authorship, lockedFields } of rows) {
    // Memories carry their locks inside original_context, unlike facts, which have them at the top
    // level. The quotes around sourceVariantId are needed because PostgreSQL turns unquoted names
    // into lower case.
    await backend.sql(
      `insert into rp_memories (rp_id, title, authorship, original_context, "sourceVariantId") values ($1, $2, $3, $4, $5)`,
      [rp, title, authorship, { lockedFields }, source.message.id],
    );
  }
  return { rp, source };
}

test("deleting messages also deletes what the story has learned from them", async () => {
  const { rp, source } = await learnedStory();
  const { deleteFrom, goOn } = play(rp);
  // Deleting from a reply takes the reply but leaves the prompt before it, so the story ends in an
  // open prompt that goOn can answer.
  expect(await deleteFrom(source.message.id)).toEqual({ ok: true });
  const { messages: left, memories, state } = await bundle(rp);
  expect(outline(left)).toBe("r p r2 p");
  const stays = ["manual", "protected"];
  expect(memories.map(({ title }) => title).toSorted()).toEqual(stays);
  // Only the automatic fact goes. The note beside the list has no source and must survive the
  // clean-up.
  expect(state.knowledge).toEqual({ facts: stays.map((title) => expect.objectContaining({ title })), note: "kept" });
  expect(state.relationship?.items).toMatchObject([{ locks: { role: true } }, { lockFields: { role: true } }]);
  // An activity is not removed with its source; its status changes from completed to
  // source-removed.
  expect(state.activity).toMatchObject({ items: [{ status: "source-removed" }] });

  await goOn();
  expect(outline(await messages(rp))).toBe("r p r2 p r4");
  await deleteFrom(left[1]?.id);
  expect(outline(await messages(rp))).toBe("r");
  // The message is already gone, and deleting it again still succeeds, so a repeated request does
  // no harm.
  expect(await deleteFrom(left[1]?.id)).toEqual({ ok: true });
});

test("what a member has deleted isn't learned again from the same reply", async () => {
  const rp_id = await newRp();
  await play(rp_id).send("One");
  const call = (name: string, action: string | null, input: Fields) =>
    backend.edge<Fields>(member, `zeduzururizi-${name}`, action, { rp_id, ...input });
  const learned = async () => {
    await call("rp-state-autofill", null, { scope: "knowledge" });
    await call("memory-autofill", null, { category: "memories" });
    // Each status request reports the job's state and then moves it one step. The first answers
    // queued, the second answers processing and does the learning, and the third sees completed.
    // The category is "all" because memory jobs are stored under that name, whatever category
    // started them.
    for (const _step of ["queued", "processing", "completed"])
      await call("world-autofill", "status", { category: "all" });
    const { memories, state } = await bundle(rp_id);
    return [memories, state.knowledge?.theories as Fields[]] as const;
  };
  const [[memory], theories] = await learned();
  expect(theories).toHaveLength(1);
  await call("write", "delete_memory", { id: memory?.id });
  await call("core", "save_state", { doc_type: "knowledge", payload: { theories: [] } });
  // Learning runs again on a story whose only turn has already been used, and both lists stay
  // empty. The next send brings a new reply, from which one memory and one theory are learned.
  expect(await learned()).toEqual([[], []]);
  await play(rp_id).send("Two");
  expect((await learned()).map(({ length }) => length)).toEqual([1, 1]);
});

test("a copy ends at the chosen message and is independent of the original", async () => {
  const { rp, source } = await learnedStory();
  const { reroll, select } = play(rp);
  const other = await reroll(source.message.id);
  // Selecting the reroll makes the source an unchosen row. The copy is then made from that row,
  // which must be the chosen one in the copy, without its alternative.
  await select(other.message.id);
  const original = await bundle(rp);

  const copy = await backend.edge(member, "zeduzururizi-message-tools", "clone_from_message", {
    rp_id: rp,
    message_id: source.message.id,
  });
  const copied = await bundle(String(copy.rp_id));
  expect(outline(copied.messages)).toBe("r p r2 p r4");
  expect(copied.messages.at(-1)?.content).toBe(source.message.content);
  // The copied memories refer to the copy's own reply.
  expect(copied.memories.map(({ sourceVariantId }) => sourceVariantId)).toEqual(
    copied.memories.map(() => copied.messages.at(-1)?.id),
  );
  // Deleting from the opening on empties the copy as far as possible. The original is compared
  // with its state from before the copy was made, so shared rows would show up here.
  await play(String(copy.rp_id)).deleteFrom(copied.messages[0]?.id);
  expect(await bundle(rp)).toEqual(original);
});

test("an RP's revision changes with each change to the RP, and only then", async () => {
  const rp = await newRp();
  const write = (action: string, input: Fields) => backend.edge(member, "zeduzururizi-write", action, input);
  const memory = await write("add_memory", { rp_id: rp, memory: { title: "The bell", who_remembers: ["Ines"] } });
  // Each entry holds a name, a change and whether updated_at should differ afterwards. The order
  // matters: the second delete_memory finds nothing only because the one before it has removed the
  // memory.
  const changes: [string, () => Promise<unknown>, boolean][] = [
    ["settings", () => write("update_rp", { id: rp, patch: { archived: true, persona_id: "saved-persona-1" } }), true],
    ["an empty patch", () => write("update_rp", { id: rp, patch: {} }), false],
    ["a memory", () => write("update_memory", { id: memory.id, patch: { what_happened: "It rang." } }), true],
    ["a memory's end", () => write("delete_memory", { id: memory.id }), true],
    ["a memory already gone", () => write("delete_memory", { id: memory.id }), false],
    ["a turn", () => play(rp).send("Hi"), true],
  ];
  for (const [change, make, isNewRevision] of changes) {
    const before = (await bundle(rp)).conversation.updated_at;
    await make();
    expect((await bundle(rp)).conversation.updated_at !== before, change).toBe(isNewRevision);
  }
  expect((await bundle(rp)).conversation).toMatchObject({ archived: true, persona_id: "saved-persona-1" });
});

test("another member's story cannot be read, played or changed", async () => {
  const { rp, source } = await learnedStory();
  const message = source.message.id;
  const [memory] = await backend.sql("select id from rp_memories where rp_id = $1", [rp]);
  const stranger = await backend.newMember();
  const before = await bundle(rp);

  // The last entry isn't an id at all. It gets the same 404 as the ids of existing rows, so the
  // status doesn't tell a stranger whether a story exists.
  const functions: [string, string, Fields][] = [
    ["core", "get_rp_bundle", { id: rp }],
    ["core", "save_state", { rp_id: rp, doc_type: "scene", payload: {} }],
    ["write", "update_rp", { id: rp, patch: { title: "Mine" } }],
    ["write", "add_memory", { rp_id: rp, memory: {} }],
    ["write", "update_memory", { id: memory?.id, patch: { title: "Mine" } }],
    ["write", "delete_memory", { id: memory?.id }],
    ["chat", "generate", { rp_id: rp, content: "Hi", client_request_id: "x" }],
    ["message-tools", "clone_from_message", { rp_id: rp, message_id: message }],
    ["core", "get_rp_bundle", { id: "no id at all" }],
  ];
  for (const [name, action, input] of functions) {
    await expect(backend.edge(stranger, `zeduzururizi-${name}`, action, input), action).rejects.toMatchObject({
      status: 404,
    });
  }
  for (const name of ["select_response_v2", "edit_from_here_app_v1", "delete_from_here"]) {
    // One input serves the three procedures; play sends p_content only for an edit.
    const input = { p_rp_id: rp, p_message_id: message, p_content: "Mine" };
    await expect(backend.rpc(stranger, `zeduzururizi_${name}`, input), name).rejects.toMatchObject({ status: 404 });
  }
  // The whole bundle is compared, including updated_at, so a refused call must not even count as a
  // new revision.
  expect(await bundle(rp)).toEqual(before);
  expect(await backend.edge(stranger, "zeduzururizi-core", "list_rps")).toEqual([]);
});
