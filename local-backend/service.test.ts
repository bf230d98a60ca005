/*
 * Tests the service from outside, through HTTP calls to the shared backend, and uses SQL to bring
 * about or inspect states directly. One member is created before all tests and is the default
 * caller. Tests that would harm this member, or that need a second or untouched one, create their
 * own. What the shared member stores stays for the tests that follow, so a new test has to leave
 * the lists that others compare in full as they are.
 */
import { beforeAll, describe, expect, test } from "vitest";
import type { Fields } from "./input";
import { origin } from "./shared";
import { CallRefused, localBackendAt, type TestMember } from "./testing";

const backend = localBackendAt(origin);
let member: TestMember;

beforeAll(async () => {
  member = await backend.newMember();
});

/**
 * The default caller is read at each call, not when the helper is defined, so it works although
 * beforeAll sets the member later.
 */
const core = <Result = Fields>(action: string, input?: Fields, caller = member) =>
  backend.edge<Result>(caller, "zeduzururizi-core", action, input);
const write = <Result = Fields>(action: string, input?: Fields, caller = member) =>
  backend.edge<Result>(caller, "zeduzururizi-write", action, input);
const sync = (action: string, input?: Fields, caller = member) =>
  backend.edge(caller, "zeduzururizi-account-sync", action, input);

describe("who may use the service", () => {
  // Each row has a title, the SQL that blocks the member given as $1, and the code that refused
  // calls must carry.
  test.each([
    ["policies not accepted", "delete from legal_acceptances where user_id = $1", "LEGAL_ACCEPTANCE_REQUIRED"],
    ["suspension", "update profiles set account_status = 'suspended' where id = $1", "ACCOUNT_SUSPENDED"],
  ])("%s blocks everything except what explains it", async (_, cause, code) => {
    // The block isn't undone, so it must not hit the shared member.
    const blocked = await backend.newMember();
    await backend.sql(cause, [blocked.id]);
    await expect(core("list_rps", {}, blocked)).rejects.toMatchObject({ status: 403, code });
    await expect(backend.rpc(blocked, "zeduzururizi_delete_from_here")).rejects.toMatchObject({ status: 403, code });
    // These three calls still have to work, so that a blocked member can learn about the block and
    // see the profile and notifications.
    expect(await core("bootstrap_account", {}, blocked)).toMatchObject({ blocked: true });
    expect(await sync("get_profile", {}, blocked)).toMatchObject({ profile: { handle: blocked.handle } });
    expect(await backend.edge(blocked, "zeduzururizi-notifications", "list")).toEqual([]);
  });

  test("visitors see the featured scenarios and the policies, and nothing else", async () => {
    const address = `${origin}/functions/v1/zeduzururizi-website-featured-scenarios?limit=20`;
    const { items } = await (await fetch(address)).json();
    expect(items).toHaveLength(20);
    expect(await backend.rpc(null, "get_active_registration_legal_v3", { p_distribution: "DIRECT" })).toHaveLength(5);
    await expect(backend.edge(null, "zeduzururizi-core", "list_rps")).rejects.toMatchObject({ status: 401 });
    // 42501 is PostgreSQL's code for insufficient privilege: here the database refuses the
    // visitor, whereas the function above answers with status 401.
    await expect(backend.rpc(null, "zeduzururizi_accept_legal_v3")).rejects.toMatchObject({ code: "42501" });
  });

  test("only the current version of a policy can be accepted", async () => {
    const answer = { p_distribution: "DIRECT", p_terms_accepted: true, p_terms_version: "1999" };
    // An outdated version is no error. The call succeeds and says that nothing was accepted.
    expect(await backend.rpc(member, "zeduzururizi_accept_legal_v3", answer)).toEqual({ accepted: false });
  });
});

test("a copy of device data is replaced only by a device that has seen it", async () => {
  const key = "rerozora-draft";
  // Returns the time of the stored copy. Sending it back as base_updated_at shows that the device
  // has seen that copy, and null says that it knows of none.
  const push = async (value: string, base_updated_at: unknown = null) =>
    (await sync("push", { key, value, base_updated_at })).updated_at;
  // Asks for two keys, but a key without a stored copy is left out of the answer.
  const stored = async () => (await sync("pull", { keys: [key, "rerozora-personas"] })).items;
  const conflict = { status: 409, message: expect.stringContaining("newer copy") };

  // The first push needs no base because nothing is stored. After it, a push with null is refused
  // and one with first succeeds. That makes first outdated, so it fails for both push and remove,
  // and only second can remove the copy.
  const first = await push('{"a":1}');
  expect(await stored()).toEqual([{ key, value: '{"a":1}', updated_at: first }]);
  await expect(push("other")).rejects.toMatchObject(conflict);
  // This also shows that a value of 1.9 million characters can be stored. It fits into the 8 MiB
  // that readBody accepts.
  const second = await push("x".repeat(1_900_000), first);
  await expect(push("other", first)).rejects.toMatchObject(conflict);
  await expect(sync("remove", { key, base_updated_at: first })).rejects.toMatchObject(conflict);
  await sync("remove", { key, base_updated_at: second });
  expect(await stored()).toEqual([]);
});

test("a profile keeps what is not sent, and a handle belongs to one member", async () => {
  const other = await backend.newMember();
  const kept = { profile: { display_name: member.name, bio: "Rain, mostly.", handle: member.handle } };
  // Only the bio is sent, with spaces around it. It must come back trimmed, with name and handle
  // unchanged.
  expect(await sync("update_profile", { bio: " Rain, mostly. " })).toMatchObject(kept);
  const taken = "This handle is already taken.";
  // Capital letters don't make a handle different, so this one counts as taken.
  await expect(sync("update_profile", { handle: other.handle.toUpperCase() })).rejects.toThrow(taken);
  expect(await sync("check_handle", { handle: other.handle })).toEqual({ available: false, reason: taken });
  expect(await sync("check_handle", { handle: member.handle })).toEqual({ available: true });
  expect(await sync("check_handle", { handle: "no" })).toMatchObject({ available: false });

  // Handles can be longer at sign-up than in later changes.
  const long = await backend.newMember({ handle: `long_${crypto.randomUUID().replaceAll("-", "").slice(0, 25)}` });
  // This handle has 5 + 25 = 30 characters. Sending it back unchanged must not fail, or its owner
  // couldn't save any other field along with it.
  expect(await sync("update_profile", { handle: long.handle, bio: "x" }, long)).toMatchObject({
    profile: { bio: "x" },
  });
});

describe("creations", () => {
  const item = {
    title: "Wren",
    item_type: "character",
    visibility: "Public",
    payload: { any: ["thing"] },
    tags: ["a"],
  };

  test("start private, keep their type, and can be changed field by field", async () => {
    // The item asks for "Public", but a new creation must be a private draft all the same.
    const created = await write("create_content", { item });
    expect(created).toMatchObject({ ...item, visibility: "Private", status: "Draft", creator_name: member.name });
    // Only the summary may take effect. The comparison with created below fails if the type or the
    // visibility changes too.
    const patch = { summary: "A small bird.", item_type: "world", visibility: "Public" };
    const changed = await write("update_content", { id: created.id, patch });
    expect(changed).toMatchObject({ ...created, summary: "A small bird.", updated_at: expect.any(String) });
    // Compares the whole list, so the shared member must have no other creation. The next test
    // therefore creates its item as another member.
    expect(await write("list_my_content")).toEqual([changed]);
  });

  test("of another member can be used once they are published, but never changed", async () => {
    const author = await backend.newMember();
    const { id } = await write("create_content", { item }, author);
    const inLibrary = async () =>
      (await core<Fields[]>("list_public_content", { item_type: "character" })).some((row) => row.id === id);
    expect(await inLibrary()).toBe(false);
    // Publishes directly in the database, because creating and updating leave the visibility
    // private.
    await backend.sql(
      "update zeduzururizi_creator_content set visibility = 'Public', status = 'Approved' where id = $1",
      [id],
    );
    expect(await inLibrary()).toBe(true);
    // The item is visible to this member by now, yet changing it is answered as if it didn't
    // exist.
    await expect(write("update_content", { id, patch: { title: "Mine" } })).rejects.toMatchObject({ status: 404 });
  });

  test("have pictures that anyone with the address can open", async () => {
    const bytes = Buffer.from("not really a picture");
    // Puts a line break and a space after the eighth character of the base64 text. The upload must
    // ignore them, since the picture is later compared byte by byte.
    const upload = (content_type: string) =>
      backend.edge(member, "zeduzururizi-images", "upload", {
        content_type,
        data_base64: `${bytes.toString("base64").slice(0, 8)}\n ${bytes.toString("base64").slice(8)}`,
      });
    const { ok, url } = await upload("image/webp");
    expect(ok).toBe(true);
    const picture = await fetch(String(url));
    expect(picture.headers.get("content-type")).toBe("image/webp");
    expect(Buffer.from(await picture.arrayBuffer())).toEqual(bytes);
    await expect(upload("text/html")).rejects.toMatchObject({ status: 400 });

    // Stored data doesn't contain the server's address, so the picture also works if the port changes.
    const persona = await core("create_persona", {
      persona: { name: "Mara", image_url: url, profile: { art: [url] } },
    });
    expect(persona).toMatchObject({ image_url: url, profile: { art: [url] } });
    const elsewhere = localBackendAt(origin.replace("127.0.0.1", "localhost"));
    const { items } = await elsewhere.edge<{ items: Fields[] }>(member, "zeduzururizi-core", "list_personas");
    expect(items[0]?.image_url).toBe(String(url).replace("127.0.0.1", "localhost"));
  });
});

test("the first persona is the default one, and other members can't change it", async () => {
  const author = await backend.newMember();
  const first = await core("create_persona", { persona: { name: "One" } }, author);
  const second = await core("create_persona", { persona: { name: "Two" } }, author);
  expect([first.is_default, second.is_default]).toEqual([true, false]);
  const change = { id: first.id, persona: { name: "Mine" } };
  // The persona belongs to author, but this call is made by the shared member.
  await expect(core("update_persona", change)).rejects.toMatchObject({ status: 404 });
});

test("an error report that is sent twice is stored once", async () => {
  const report = { client_event_id: crypto.randomUUID(), platform: "web", event_kind: "js_error", fatal: false };
  // Both attempts must get status 202, so a sender that repeats a report sees success and not a
  // conflict.
  for (const _ of ["sent", "sent again"]) {
    const response = await fetch(`${origin}/functions/v1/zeduzururizi-temp-v137-compile`, {
      method: "POST",
      headers: { Authorization: `Bearer ${member.session.access_token}` },
      body: JSON.stringify({ action: "report", ...report }),
    });
    expect(response.status).toBe(202);
  }
  // Counts the reports of all members, so no other test may store one in the shared backend.
  expect(await backend.sql("select client_event_id from error_reports")).toHaveLength(1);
});

describe("test switches", () => {
  const call = "functions/zeduzururizi-core/list_personas";
  const list = () => core("list_personas");

  test("affect one member's next call, or all calls until cleared", async () => {
    const other = await backend.newMember();
    // Without lasting, the switch is used up by one matching call. The other member's call passes
    // and leaves it in place, the next call of this member is refused, and the one after that
    // works again.
    await backend.fault({ call, member: member.email, refuse: { status: 429, error: "Slowly.", code: "limit" } });
    await core("list_personas", {}, other);
    await expect(list()).rejects.toMatchObject({ status: 429, message: "Slowly.", code: "limit" });
    await list();
    // A member can be given by id as well as by email. The garbled answer is no valid JSON, so the
    // client fails with a SyntaxError and not with a refusal.
    const lasting = await backend.fault({ call, member: member.id, lasting: true, garble: true });
    for (const _ of ["once", "twice"]) await expect(list()).rejects.toThrow(SyntaxError);
    await lasting.clear();
    await list();
  });

  test("change single fields of an answer", async () => {
    // The dot makes a path: "a.b" becomes a field b inside a. With items removed, nothing else is
    // left in the answer.
    await backend.fault({ call, member: member.email, set: { "a.b": 1 }, remove: ["items"] });
    expect(await list()).toEqual({ a: { b: 1 } });
    // With status 200 the client doesn't throw, so the error arrives as an ordinary answer.
    await backend.fault({ call, member: member.email, refuse: { status: 200, error: "Not today." } });
    expect(await list()).toEqual({ error: "Not today." });
  });

  test("release held answers in the order that the test wants", async () => {
    // Each hold takes one call, in the order in which they were set up. Waiting for the first
    // arrival before making the second call settles which hold has which call.
    const first = await backend.hold({ call, member: member.email });
    const second = await backend.hold({ call, member: member.email });
    const arrivals: string[] = [];
    const one = list().then(() => arrivals.push("one"));
    await first.arrived();
    const two = list().then(() => arrivals.push("two"));
    await second.arrived();
    // Waiting for two before releasing first makes the order certain. Releasing both at once would
    // leave it to chance.
    await second.release();
    await two;
    await first.release();
    await one;
    expect(arrivals).toEqual(["two", "one"]);
  });

  test("remember what was called", async () => {
    // A new member, so that calls from other tests don't appear in the list.
    const caller = await backend.newMember();
    await sync("check_handle", { handle: "someone" }, caller);
    const calls = await backend.calls("functions/", caller.email);
    expect(calls).toEqual([
      {
        name: "functions/zeduzururizi-account-sync/check_handle",
        member: caller.email,
        body: expect.objectContaining({ handle: "someone" }),
      },
    ]);
  });
});

test("a value that can't be stored is reported as the caller's mistake", async () => {
  // PostgreSQL can't store a null character in text. The catch turns the refusal into a value, so
  // that its class and status can both be checked.
  const refusal = await core("create_persona", { persona: { name: "a\u0000b" } }).catch((problem) => problem);
  expect(refusal).toBeInstanceOf(CallRefused);
  expect(refusal.status).toBe(400);
});

test("research finds sample notes that can be read, and returns only the requested facts", async () => {
  const research = (action: string, input: Fields) =>
    backend.edge(member, "zeduzururizi-character-autofill", action, { name: "Mira", source: "", ...input });
  const { candidates } = await research("resolve", {});
  const url = (candidates as { url: string }[])[0]?.url ?? "";
  expect(await (await fetch(url)).text()).toContain("Nothing was looked up.");
  const requested_fields = ["identity.occupation", "identity.birthday", "identity.sexuality"];
  const found = await research("autofill", { selected_source_url: url, requested_fields });
  // All three requested fields count as processed, although the last line expects values for only
  // two. This tells the caller that the third was handled and has no result.
  expect(found).toMatchObject({ processed_fields: requested_fields, field_sources: { "identity.occupation": [url] } });
  expect(Object.keys((found.fields as { identity: Fields }).identity)).toEqual(["occupation", "birthday"]);
});
