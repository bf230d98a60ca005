/*
 * Runs the transport in a page against a stubbed `fetch`, and checks what members see and what is
 * sent in their name. `open` stores a session and creates the backend, whose requests land in
 * `answer`. That function replies from the variables below, which a test sets before or during a
 * call. These variables, the browser's storage and the backend on `window` are shared, so they are
 * reset around each test. Many tests hold a request open with an unresolved promise, change the
 * stored session meanwhile, and then let the answer through.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from "vitest";
import { onPageEvent } from "../../kit/events";
import { isUnanswered, reasonOf } from "../../kit/reason";
import { pause } from "../../kit/wait";
import { normalizeError } from "../../social/contracts";
import { type Backend, transport } from "../client";
import { connection } from "../connection";
import { progressPanel } from "../progress/panel";

/** A server that knows two members by their tokens. Each test sets how its functions answer. */
const members: Record<string, { id: string; email: string }> = {
  "token-a": { id: "a", email: "a@example.org" },
  "token-b": { id: "b", email: "b@example.org" },
  "token-renewed": { id: "a", email: "a@example.org" },
};
let functionAnswer: (body: Record<string, unknown>) => Response | Promise<Response>;
let procedureAnswer: () => Response | Promise<Response>;
/** Replaces the server's usual answer to who is signed in. */
let userAnswer: (() => Response | Promise<Response>) | null;
/**
 * A request for the member waits for this promise before it is answered. A test that needs a slow
 * server puts an unresolved one here.
 */
let userCheck: Promise<void>;
let userChecks: number;
let isRenewable: boolean;
/** The tokens whose sessions have ended. */
let ended: string[];
let logout: Promise<void>;
let sent: { path: string; token: string; body: Record<string, unknown> }[];
let offline: boolean;

/**
 * A string is passed on as it is, still labelled as JSON. So `json("<html>", 200)` is a body that
 * claims to be JSON but can't be parsed.
 */
const json = (value: unknown, status = 200) =>
  new Response(typeof value === "string" ? value : JSON.stringify(value), {
    status,
    headers: { "Content-Type": "application/json" },
  });

async function answer(target: RequestInfo | URL, init: RequestInit = {}): Promise<Response> {
  // A real `fetch` also rejects with a `TypeError` if there is no network. The flag is read when a
  // request starts, so changing it later doesn't affect requests that are already under way.
  if (offline) throw new TypeError("Failed to fetch");
  const path = new URL(String(target)).pathname;
  const token = String(new Headers(init.headers).get("Authorization")).replace("Bearer ", "");
  if (path === "/auth/v1/user") {
    userChecks += 1;
    const member = members[token];
    // `userAnswer` is read after this wait, so a test can still change the answer while the
    // request hangs.
    await userCheck;
    if (userAnswer) return userAnswer();
    return member ? json(member) : json({ code: "bad_jwt", msg: "refused" }, 403);
  }
  if (path === "/auth/v1/token") {
    // Whoever asks gets member a's renewed session. With `isRenewable` false, the 400 is a clear
    // refusal, which ends the session on the device.
    return isRenewable
      ? json(sessionOf("token-renewed"))
      : json({ code: 400, error_code: "refresh_token_not_found", msg: "refused" }, 400);
  }
  if (path === "/auth/v1/logout") {
    await logout;
    // An unknown token can't end its session, so a sign-out that starts with one succeeds only
    // after a renewal.
    if (!members[token]) return json({ code: 401, msg: "expired" }, 401);
    ended.push(token);
    return new Response(null, { status: 204 });
  }
  const body = JSON.parse(String(init.body ?? "{}")) as Record<string, unknown>;
  // The paths for the member, the token and the sign-out have returned by now, so `sent` holds
  // just the calls to functions and the database. It is filled before the answer is made: during
  // the first call, `sent.length` is already 1.
  sent.push({ path, token, body });
  return path.startsWith("/rest/") ? procedureAnswer() : functionAnswer(body);
}

/**
 * The token has 3600 seconds left, far more than the 100 at which it would be renewed, so even a
 * token that the server refuses looks valid on the device. Tokens that aren't in `members` get
 * member a as their user. The refresh token is the same in all sessions, so only the access token
 * tells them apart.
 */
const sessionOf = (token: string) => ({
  access_token: token,
  refresh_token: "r",
  token_type: "bearer",
  expires_in: 3600,
  expires_at: Math.floor(Date.now() / 1000) + 3600,
  user: members[token] ?? members["token-a"],
});
/**
 * This stands for a sign-in in another tab. A page gets no `storage` event for its own writes, so
 * the member in memory stays the same until a test dispatches one, while code that reads the
 * storage sees the new session at once.
 */
const keepSession = (token: string) => localStorage.setItem("rerozora.auth.2", JSON.stringify(sessionOf(token)));

/**
 * The session has to be stored before the transport is created, because a new page restores
 * whatever it finds at that moment.
 */
function open(token?: string): Backend {
  if (token) keepSession(token);
  connection();
  transport();
  if (!window.RerozoraBackend) throw new Error("no transport");
  return window.RerozoraBackend;
}

beforeEach(() => {
  localStorage.clear();
  sessionStorage.clear();
  userAnswer = null;
  userCheck = Promise.resolve();
  userChecks = 0;
  isRenewable = false;
  ended = [];
  logout = Promise.resolve();
  sent = [];
  offline = false;
  functionAnswer = () => json({ ok: true });
  procedureAnswer = () => json({ message: "not the latest turn", code: "P0001" }, 400);
  vi.stubGlobal("fetch", answer);
});

// The backend is removed from `window`, since `open` would otherwise accept one from an earlier
// test if no new one was created. Real timers come back because `pause` and polling would hang on
// fake ones.
afterEach(() => {
  for (const name of [
    "RerozoraBackend",
    "RerozoraWebHost",
    "RerozoraConnection",
    "RerozoraCharacterAutofillTransport",
  ]) {
    Reflect.deleteProperty(window, name);
  }
  vi.unstubAllGlobals();
  vi.useRealTimers();
});

describe("the member", () => {
  it("is restored, is checked only once for several calls, and owns the device's data", async () => {
    const backend = open("token-a");
    expect((await backend.ready)?.id).toBe("a");
    await Promise.all([
      backend.edge("zeduzururizi-core", "list_rps"),
      backend.edge("zeduzururizi-core", "list_personas"),
    ]);
    // The check during the start counts for 30 seconds (`VERIFIED_FOR`), so neither of the two
    // calls needs another.
    expect(userChecks).toBe(1);
    expect(localStorage.getItem("rerozora.account.owner")).toBe("a");
    expect(sent[0]).toEqual({
      path: "/functions/v1/zeduzururizi-core",
      token: "token-a",
      body: { action: "list_rps", client_distribution: "DIRECT", app_origin: "WEB", client_version: "2.0" },
    });
  });

  it("sees one progress row for each autofill, which a status request without an answer doesn't change", async () => {
    progressPanel();
    const backend = open("token-a");
    const ask = (name: string, action: string | null, category: string) =>
      backend.edge(`zeduzururizi-${name}-autofill`, action, { rp_id: "rp", category }).catch(() => {});
    // Each row is read as its title and its status, as in "Autofill · memories: Processing".
    const rows = () =>
      Array.from(document.querySelectorAll(".rerozora-progress-task"), (row) =>
        ["strong", "[role=status]"].map((part) => row.querySelector(part)?.textContent).join(": "),
      );
    functionAnswer = () => json({ ok: true, status: "running" });
    await ask("memory", null, "all");
    await ask("world", "plan", "important_dates");
    functionAnswer = () => json({ error: "Bad gateway" }, 502);
    // This 502 says nothing about the task, so the row has to keep "Processing". It also keeps its
    // title "important dates", although the status request names the category "all".
    await ask("world", "status", "all");
    const running = ["Autofill · memories: Processing", "Autofill · important dates: Processing"];
    expect(rows()).toEqual(running);

    // A member who has hidden a row still learns that the task failed.
    document.querySelector<HTMLElement>(".rerozora-progress-task button")?.click();
    expect(rows()).toEqual(running.slice(1));
    functionAnswer = () => json({ error: "PROVIDER_DISPATCH_NOT_APPROVED: world" }, 403);
    await ask("world", "status", "all");
    const blocked = "Autofill is blocked by the server’s provider approval check. No processing job was started.";
    expect(rows()).toEqual([running[1], `Autofill · memories: ${blocked}`]);
    document.getElementById("rerozora-task-progress")?.remove();
  });

  it("is signed out if the server refuses the session, but can finish a sign-in by mail or provider", async () => {
    localStorage.setItem("rerozora.auth.2-code-verifier", '"kept"');
    localStorage.setItem("rerozora.account.owner", "a");
    // The server refuses the token with 403 and its renewal with 400, and only then is the session
    // forgotten. `endRefusedSession` also announces the change to this page, so the member is
    // cleared before `ready` resolves: it gives null and doesn't reject.
    const backend = open("token-unknown");
    expect(await backend.ready).toBeNull();
    expect(Object.keys(localStorage).filter((key) => key.startsWith("rerozora.auth.2"))).toEqual([
      "rerozora.auth.2-code-verifier",
    ]);
    expect(localStorage.getItem("rerozora.account.owner")).toBe("");
    await expect(backend.requireUser()).rejects.toThrow("Sign in to continue.");
    await expect(backend.edge("zeduzururizi-core", "list_rps")).rejects.toThrow("Sign in to continue.");
  });

  // None of these says that the session has ended: the 403 carries a web page, and the 200 names
  // no member. A renewal would be refused here, as `isRenewable` is false, and would end the
  // session. That it is still stored shows that a failed check doesn't lead to one.
  it.each<[string, () => Response]>([
    ["a server that broke", () => json({ msg: "broken" }, 500)],
    ["a gateway's page", () => new Response("<html>", { status: 403, headers: { "Content-Type": "text/html" } })],
    ["too many requests", () => json({ msg: "later" }, 429)],
    ["a page that a hotel's network shows first", () => new Response("<html>")],
    ["no connection", () => Response.error()],
  ])("stays signed in through %s, and is checked again at the next call", async (_, failing) => {
    userAnswer = failing;
    const backend = open("token-a");
    expect((await backend.ready)?.id).toBe("a");
    expect(localStorage.getItem("rerozora.account.owner")).toBe("a");
    await expect(backend.edge("zeduzururizi-core", "list_rps")).rejects.toThrow();
    expect([sent, localStorage.getItem("rerozora.auth.2")]).toEqual([[], expect.any(String)]);
    userAnswer = null;
    // A failed check leaves `#verifiedAt` as it was and clears `#checking`, so the next call asks
    // the server again.
    await backend.edge("zeduzururizi-core", "list_rps");
    expect(sent).toHaveLength(1);
  });

  it("sees their page while the service doesn't answer, and is signed out if it refuses them later", async () => {
    let letThrough = () => {};
    userCheck = new Promise((done) => {
      letThrough = done;
    });
    const backend = open("token-unknown");
    // The check still hangs, so `ready` resolves when `START_TIMEOUT` has passed, after three real
    // seconds. Until the server answers, the stored user counts, which is member a for this token.
    expect((await backend.ready)?.id).toBe("a");
    letThrough();
    // The check goes on after `ready` has stopped waiting for it. Its refusal has to reach the
    // page without another call.
    await expect.poll(() => backend.user()).toBeNull();
  });

  it("is signed out at once on a page that is still waiting for the service", async () => {
    userCheck = new Promise(() => {});
    const backend = open("token-a");
    const left = new Promise((done) => onPageEvent("rerozora:session", done));
    localStorage.removeItem("rerozora.auth.2");
    // The page is still starting, which holds back the news of a sign-in but not of a sign-out:
    // `#readStored` finds no session and clears the member at once.
    window.dispatchEvent(new StorageEvent("storage", { key: "rerozora.auth.2" }));
    expect(await left).toMatchObject({ event: "SIGNED_OUT" });
    expect(backend.user()).toBeNull();
  });

  it("gets public content before the service has confirmed who they are, but their own data only then", async () => {
    let letThrough = () => {};
    userCheck = new Promise((done) => {
      letThrough = done;
    });
    const backend = open("token-a");
    const received = vi.fn();
    // This request leaves before the check is done, to save time, but its answer is held back
    // until the server has confirmed the member.
    const own = backend.edge("zeduzururizi-core", "list_rps").then(received);
    // Fetching messages marks them as read, so these calls have to wait.
    const others = ["save_state", "get_messages"].map((action) => backend.edge("zeduzururizi-core", action));
    await backend.edge("zeduzururizi-core", "list_public_content");
    // Gives the two waiting calls time to be sent by mistake. Without the pause, the next line
    // could pass too early.
    await pause(10);
    expect(sent.map(({ body }) => body.action)).toEqual(["list_rps", "list_public_content"]);
    expect(received).not.toHaveBeenCalled();
    letThrough();
    await Promise.all([own, ...others]);
    expect(sent.map(({ body }) => body.action).slice(2)).toEqual(["save_state", "get_messages"]);
  });

  it("gets the answer to a call that was made before the device was online", async () => {
    offline = true;
    const own = open("token-a").edge("zeduzururizi-core", "list_rps");
    // Nothing is awaited between the two changes of the flag, so only requests that start at once
    // fail. The call still has to get its answer afterwards.
    offline = false;
    expect(await own).toEqual({ ok: true });
  });

  it("gets no answer that was requested with another member's token", async () => {
    const backend = open("token-a");
    const own = backend.edge("zeduzururizi-core", "list_rps");
    keepSession("token-b");
    // Member b arrives while the page is still starting, so the call isn't refused, as it would be
    // later. It is repeated with b's token, and the answer to the first request is dropped.
    window.dispatchEvent(new StorageEvent("storage", { key: "rerozora.auth.2" }));
    await own;
    expect(sent.map(({ token }) => token)).toEqual(["token-a", "token-b"]);
  });

  it("gets no answer to a call of the member before them, even if that member's token was renewed", async () => {
    const backend = open("token-a");
    await backend.ready;
    isRenewable = true;
    let arrive = () => {};
    const theirs = new Promise<Response>((done) => (arrive = () => done(json([{ id: "their story" }]))));
    // The first request gets a 401, which leads to a renewal and a second request. That one hangs
    // until `arrive` is called, when member b has already taken over.
    functionAnswer = () => (sent.length === 1 ? json({ error: "The token has run out." }, 401) : theirs);
    // The expectation is attached before the call can fail. Otherwise its rejection would be
    // reported as unhandled.
    const own = expect(backend.edge("zeduzururizi-core", "list_rps")).rejects.toThrow("Sign in to continue.");
    await expect.poll(() => sent.length).toBe(2);
    keepSession("token-b");
    window.dispatchEvent(new StorageEvent("storage", { key: "rerozora.auth.2" }));
    arrive();
    await own;
  });

  it.each([
    ["the page", 3],
    ["the client library", 2],
  ])("stays signed in when %s learns that the session before theirs was refused", async (who, last) => {
    const backend = open("token-a");
    await backend.ready;
    // After 31 seconds the check from the start no longer counts, while the token still has 3569
    // seconds left and needs no renewal. Only `Date` is faked, so polling goes on in real time.
    vi.useFakeTimers({ toFake: ["Date"], now: Date.now() + 31_000 });
    isRenewable = true;
    const refused = () => json({ code: 403, error_code: "session_not_found", msg: "refused" }, 403);
    let refuse = () => {};
    // The check at the start was number 1. The page's check 2 is refused, the token is renewed,
    // and check 3 hangs. The client library doesn't get that far: its own request, number 2,
    // hangs. In both cases member b is stored before the last refusal arrives, and it must not end
    // b's session.
    userAnswer = () => (userChecks < last ? refused() : new Promise((done) => (refuse = () => done(refused()))));
    const asked = who === "the page" ? backend.requireUser() : backend.sb.auth.getUser();
    const received = asked.catch(() => {});
    await expect.poll(() => userChecks).toBe(last);
    keepSession("token-b");
    refuse();
    await received;
    expect(localStorage.getItem("rerozora.auth.2")).toContain("token-b");
  });

  it("can go on if the server refuses a token that looked valid on the device", async () => {
    isRenewable = true;
    const backend = open("token-expired");
    expect((await backend.ready)?.id).toBe("a");
    // The start has replaced this token with a renewed one. It is stored again so that a function,
    // not the check of the member, is the first to refuse it.
    keepSession("token-expired");
    functionAnswer = () => (sent.length === 1 ? json({ error: "Your session has expired." }, 401) : json({ ok: true }));
    await backend.edge("zeduzururizi-core", "list_rps");
    expect(sent.map(({ token }) => token)).toEqual(["token-expired", "token-renewed"]);
  });

  it("is asked to sign in if a call shows that the session has ended", async () => {
    const backend = open("token-a");
    await backend.ready;
    // The token isn't due for renewal, so nothing on the device shows that the session has ended.
    // The server also refuses to renew it, which settles the matter.
    functionAnswer = () => json({ error: "session_not_found" }, 401);
    await expect(backend.edge("zeduzururizi-core", "list_rps")).rejects.toThrow("Sign in to continue.");
    expect(backend.user()).toBeNull();
  });

  it("can go on after an outage in which their token expired", async () => {
    const backend = open("token-a");
    await backend.ready;
    // The value 1 is one second after the start of 1970, so no time is left. `current` would go on
    // with the old token if a renewal failed while it was still valid, but here it has to fail.
    localStorage.setItem("rerozora.auth.2", JSON.stringify({ ...sessionOf("token-a"), expires_at: 1 }));
    offline = true;
    await expect(backend.edge("zeduzururizi-core", "list_rps")).rejects.toThrow();
    offline = false;
    isRenewable = true;
    const live = await backend.live();
    // An edge function, a database procedure and the live client are called together, and each has
    // to use the renewed token. The procedure is refused by default, which doesn't matter here.
    await Promise.all([
      backend.edge("zeduzururizi-core", "list_rps"),
      backend.rpc("my_state").catch(() => {}),
      live.functions.invoke("announcements", { body: {} }),
    ]);
    expect(sent.map(({ token }) => token)).toEqual(["token-renewed", "token-renewed", "token-renewed"]);
  });

  it("stays signed out when a check that began earlier finishes", async () => {
    const backend = open("token-a");
    await backend.ready;
    vi.useFakeTimers({ toFake: ["Date"], now: Date.now() + 31_000 });
    let letThrough = () => {};
    userCheck = new Promise((done) => {
      letThrough = done;
    });
    const late = expect(backend.requireUser()).rejects.toThrow("Sign in to continue.");
    await pause(10);
    const left = backend.signOut();
    // The server now confirms member a, but nobody is signed in any more. `#check` compares the
    // member with the one it began with. Without that, the late answer would sign a in again.
    letThrough();
    await Promise.all([late, left]);
    expect(backend.user()).toBeNull();
  });

  it("never sends one member's data under another's name", async () => {
    const backend = open("token-a");
    await backend.ready;
    // Another tab has signed in another member, and this one hasn't noticed yet.
    keepSession("token-b");
    // The page still takes a for its member, while the stored token is b's. The two have to be
    // compared before sending, as `storedFor` does, or a's text would be saved under b's name.
    await expect(backend.edge("zeduzururizi-write", "create_content", { secret: 1 })).rejects.toThrow(
      "Sign in to continue.",
    );
    expect(sent).toEqual([]);
  });

  it("never has a call sent as another member who signed in while it waited", async () => {
    const backend = open("token-a");
    await backend.ready;
    const call = backend.edge("zeduzururizi-write", "create_content", { secret: 1 });
    keepSession("token-b");
    window.dispatchEvent(new StorageEvent("storage", { key: "rerozora.auth.2" }));
    // `#changeMember` sets the member before it waits for anything, so b counts as soon as the
    // event has been dispatched. The call above began as a's and has to fail, although a valid
    // session is stored.
    expect(backend.user()?.id).toBe("b");
    await expect(call).rejects.toThrow("Sign in to continue.");
    expect(sent).toEqual([]);
  });

  it("never has a database call sent as another member who signed in while the token was renewed", async () => {
    const backend = open("token-a");
    await backend.ready;
    localStorage.setItem("rerozora.auth.2", JSON.stringify({ ...sessionOf("token-a"), expires_at: 1 }));
    // Member b signs in at the moment when a's renewal is requested. The server then refuses the
    // renewal, but `endRefusedSession` sees another access token in the storage and leaves b's
    // session alone. `current` returns null, not b's session.
    vi.stubGlobal("fetch", (target: RequestInfo, init: RequestInit) => {
      if (String(target).includes("/auth/v1/token")) keepSession("token-b");
      return answer(target, init);
    });
    await backend.rpc("my_state").catch(() => {});
    expect(sent).toMatchObject([{ path: "/rest/v1/rpc/my_state", token: expect.not.stringContaining("token-b") }]);
  });

  it("is signed out on the device first, then on the server with a renewed token", async () => {
    const backend = open("token-a");
    await backend.ready;
    // The server doesn't know this token and answers a sign-out with 401, so the session can only
    // be ended with a renewed one.
    keepSession("token-expired");
    isRenewable = true;
    let letThrough = () => {};
    logout = new Promise((done) => {
      letThrough = done;
    });
    const leaving = backend.signOut();
    // The server's answer is still held back here, so the device must have been cleared without
    // waiting for it.
    await expect.poll(() => localStorage.getItem("rerozora.account.owner")).toBe("");
    expect([backend.user(), localStorage.getItem("rerozora.auth.2")]).toEqual([null, null]);
    letThrough();
    expect(await leaving).toEqual({ signedOut: true, serverRevoked: true });
    expect(ended).toEqual(["token-renewed"]);
  });

  it("can sign out without a network, and the page is told first", async () => {
    const backend = open("token-a");
    await backend.ready;
    const received: unknown[] = [];
    const stop = onPageEvent("rerozora:session", (detail) => received.push(detail));
    offline = true;
    expect(await backend.signOut()).toEqual({ signedOut: true, serverRevoked: false });
    // The event comes before the change of the device's data and before any request, so the page
    // can hide the member's data even if those take long or fail.
    expect(received[0]).toEqual({ event: "SIGNED_OUT", userId: null });
    expect(localStorage.getItem("rerozora.auth.2")).toBeNull();
    stop();
  });
});

describe("a failed answer", () => {
  // The last column is the status that the caller sees. It differs from the server's in two rows:
  // a page in place of JSON turns 200 into 502, and an `error` field turns 200 into 400. A
  // sentence of 900 characters is cut to 600.
  it.each([
    ["a sentence and a code", { error: "x".repeat(900), code: "LIMIT" }, 429, "x".repeat(600), "LIMIT", 429],
    ["no JSON", "<html>", 502, "The server could not complete this request.", undefined, 502],
    ["a gateway's page in its place", "<html>", 200, "The server could not complete this request.", undefined, 502],
    ["an error in a successful answer", { error: "Taken." }, 200, "Taken.", undefined, 400],
  ])("with %s", async (_, body, status, message, code, told) => {
    const backend = open("token-a");
    functionAnswer = () => json(body, status);
    await expect(backend.edge("zeduzururizi-core", "list_rps")).rejects.toMatchObject({ message, code, status: told });
  });

  it.each([
    ["a gateway's page", "<html><h1>504", 504, "text/html"],
    ["a page of the network's own", "<html>Sign in to this Wi-Fi", 200, "text/html"],
    ["a proxy's line", "upstream request timeout", 503, "text/plain"],
    ["a gateway that speaks JSON", '{"message":"An invalid response was received"}', 502, "application/json"],
  ])("that is %s counts as no answer, also for a table or a procedure", async (_, body, status, kind) => {
    const backend = open("token-a");
    procedureAnswer = () => new Response(body, { status, headers: { "Content-Type": kind } });
    const failure = await backend.rpc("sc_social_send").catch((why: unknown) => why);
    expect([isUnanswered(failure), normalizeError(failure).code]).toEqual([true, "NETWORK"]);
    // A table call doesn't reject but resolves with an `error`. `reasonOf` has to choose the
    // fallback sentence, so that the gateway's own text isn't shown to the member.
    const { error } = await backend.sb.from("comments").insert({ body: "Hello" });
    expect(reasonOf(error, "Try again.")).toBe("Try again.");
  });

  it("comes soon if there is no answer, but later for a large picture, and last where a model writes", async () => {
    const backend = open("token-a");
    // The member is confirmed in real time first, so the waits below measure the calls alone.
    await backend.requireUser();
    functionAnswer = () => new Promise<never>(() => {});
    procedureAnswer = () => new Promise<never>(() => {});
    vi.useFakeTimers();
    const over: string[] = [];
    // A query on a table starts when `then` is called and resolves with its error, while the other
    // calls reject. That is why both outcomes go to `isOver`.
    const ask = (name: string, call: PromiseLike<unknown>) => {
      const isOver = (said: unknown) => isUnanswered(said) && over.push(name);
      call.then(isOver, isOver);
    };
    ask("ticket", backend.edge("zeduzururizi-support", "create", { body: "Help" }));
    ask("start", backend.edge("zeduzururizi-start-rp", null));
    ask("status", backend.edge("zeduzururizi-world-autofill", "status"));
    ask("picture", backend.edge("zeduzururizi-images", "upload", { data_base64: "A".repeat(1_000_000) }));
    ask("research", backend.edge("zeduzururizi-character-autofill", null));
    ask("reply", backend.edge("zeduzururizi-chat", "generate"));
    ask(
      "table",
      backend.sb
        .from("comments")
        .select()
        .then(({ error }) => error),
    );
    // The clock stands at 35 seconds here, then at 85 and at 205. The million characters of the
    // picture need more time than a ticket, and the two calls in which a model writes may take
    // longest.
    await vi.advanceTimersByTimeAsync(35_000);
    expect(over.sort()).toEqual(["start", "status", "table", "ticket"]);
    await vi.advanceTimersByTimeAsync(50_000);
    expect(over.at(-1)).toBe("picture");
    await vi.advanceTimersByTimeAsync(120_000);
    expect(over).toHaveLength(7);
  });

  it("about changed policies is announced to the whole page", async () => {
    const backend = open("token-a");
    functionAnswer = () => json({ error: "Accept first.", code: "LEGAL_ACCEPTANCE_REQUIRED" }, 403);
    const told = vi.fn();
    const stop = onPageEvent("rerozora:policy-required", told);
    await expect(backend.edge("zeduzururizi-core", "list_rps")).rejects.toThrow("Accept first.");
    // The announcement may follow the rejection, and a second one would be wrong. The pause leaves
    // time for both.
    await pause(5);
    expect(told).toHaveBeenCalledOnce();
    stop();
  });
});

describe("a chat turn", () => {
  const reply = { id: "m1", role: "assistant", rp_id: "rp", user_id: "a", content: "Night falls." };
  const turn = { rp_id: "rp", request_id: "r1" } as const;

  it("counts only when this member's reply in this story was saved", async () => {
    const backend = open("token-a");
    // All four answers have status 200, so success alone isn't enough. They lack the message
    // (`undefined` disappears from JSON), belong to another story or another member, or have no
    // text.
    for (const wrong of [
      undefined,
      { ...reply, rp_id: "other" },
      { ...reply, user_id: "b" },
      { ...reply, content: null },
    ]) {
      functionAnswer = () => json({ message: wrong });
      await expect(backend.generate({ ...turn, operation: "continue" })).rejects.toThrow(
        "The server did not confirm a saved AI reply. Refresh this story before retrying.",
      );
    }
    functionAnswer = () => json({ message: reply, user_message: { id: "u1", role: "user", content: "Hello" } });
    expect(
      await backend.generate({
        ...turn,
        operation: "send",
        message: "Hello",
        directions: "",
        generation_settings: { topP: 0.9, temperature: "" },
      }),
    ).toMatchObject({ committed: true, message: { text: "Night falls.", actor: "ai" }, userMessageId: "u1" });
    // The names change on the way: `message` is sent as `content`, and `topP` as `top_p`. Empty
    // `directions` are left out and not sent as an empty instruction.
    expect(sent.at(-1)?.body).toMatchObject({ content: "Hello", generation_settings: { top_p: 0.9 } });
    expect(sent.at(-1)?.body).not.toHaveProperty("next_reply_directive");
  });

  it("returns a regenerated reply that was stored but not selected", async () => {
    const backend = open("token-a");
    functionAnswer = () => json({ message: reply });
    await expect(backend.generate({ ...turn, operation: "reroll" })).rejects.toThrow(
      "Choose an AI response before regenerating.",
    );
    // The function saves the reply as m1, then the procedure refuses to select it with its default
    // answer. The error carries the saved text, so the screen can still show it.
    await expect(backend.generate({ ...turn, operation: "reroll", anchor_id: "m0" })).rejects.toMatchObject({
      message: "not the latest turn",
      savedResponse: { id: "m1", text: "Night falls." },
    });
  });
});

describe("pictures", () => {
  it("are uploaded only as PNG, JPEG or WebP data, and only an https address counts", async () => {
    const backend = open("token-a");
    functionAnswer = () => json({ ok: true, url: "https://pictures.example/1" });
    // The scheme is compared without regard to case. Such a picture is already online, so its
    // address comes back unchanged and nothing is sent.
    expect(await backend.uploadImage("HTTPS://already.example/x")).toBe("HTTPS://already.example/x");
    expect(sent).toEqual([]);
    // Line breaks are allowed in base64 and are sent along unchanged.
    expect(await backend.uploadImage("data:image/png;base64,AA\n==", "scene", "rp")).toBe("https://pictures.example/1");
    expect(sent[0]?.body).toMatchObject({
      content_type: "image/png",
      data_base64: "AA\n==",
      target: "scene",
      content_id: "rp",
    });
    // Each of these breaks one rule: an address without encryption, a format that isn't accepted,
    // and a character that base64 doesn't have.
    for (const wrong of ["http://x.example/a.png", "data:image/gif;base64,AA==", "data:image/png;base64,AA==<"]) {
      await expect(backend.uploadImage(wrong)).rejects.toThrow("Choose a PNG, JPG or WebP image.");
    }
    // The address in the server's answer has to be https too, even if the answer says `ok`.
    functionAnswer = () => json({ ok: true, url: "http://pictures.example/1" });
    await expect(backend.uploadImage("data:image/png;base64,AA==")).rejects.toThrow(
      "The server did not confirm the uploaded image.",
    );
  });
});
