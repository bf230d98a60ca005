/*
 * Checks `HealthMonitor` by what reaches a fake transport. Its batches collect in the shared
 * `batches`, emptied before each test, and `events` shortens them to strings such as "failed
 * TIMEOUT". Sending starts in a microtask and the limits are timers, so a test has to let the fake
 * timers run before it reads the events.
 */
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import type { HealthEvent } from "./health-event";
import { HealthMonitor, type MonitorOptions } from "./health-monitor";
import { failure } from "./vocabulary";

let batches: HealthEvent[][];
const send = (batch: HealthEvent[]): unknown => batches.push(batch);
const events = () => batches.flat().map(({ status, safeErrorCode: code }) => (code ? `${status} ${code}` : status));
const monitor = (options: MonitorOptions = {}) => new HealthMonitor({ transport: { send }, consent: true, ...options });

beforeEach(() => {
  batches = [];
  vi.useFakeTimers();
});
afterEach(() => void vi.useRealTimers());

it("sends only metadata from fixed lists, whatever the installation and the caller pass in", async () => {
  const health = monitor({
    context: { appVersion: "2.1 beta", platform: "toaster", distribution: "play" },
    // Exactly one day after the epoch, hence the timestamp of 2 January 1970 below.
    now: () => 86_400_000,
  });
  // The id contains spaces, so a new one of 36 characters takes its place. The step began 999.6 ms
  // before `now`, which is rounded to 1000.
  health.emit("runtime", "exception", "failed", "an id with spaces", 86_399_000.4, "TIMEOUT");
  // The cast gets an unknown operation past the type checker. `#add` drops the step at run time,
  // so the batch holds one event.
  health.emit("runtime", "gossip" as "load", "failed", "id", 0);
  await vi.runAllTimersAsync();
  expect(batches).toEqual([
    [
      {
        schemaVersion: 1,
        feature: "runtime",
        operation: "exception",
        status: "failed",
        requestId: expect.stringMatching(/^[\w-]{36}$/),
        durationMs: 1000,
        timestamp: "1970-01-02T00:00:00.000Z",
        appVersion: "unknown",
        platform: "web",
        distribution: "play",
        safeErrorCode: "TIMEOUT",
        errorCategory: "timeout",
      },
    ],
  ]);
});

// Each row gives a name, the result of `run`, the options and the last event. Without `verify`, a
// mutation is unconfirmed and other results count as done unless they are false. A check that
// throws, rejects or runs out of time counts as false, and `mutation` then decides between
// SAVE_FAILED and INVALID_RESPONSE.
it.each<[string, unknown, object, string]>([
  ["a result", "rows", {}, "completed"],
  ["false", false, {}, "failed INVALID_RESPONSE"],
  ["a change nobody checked", "saved", { mutation: true }, "unconfirmed UNCONFIRMED"],
  ["a confirmed change", "saved", { mutation: true, verify: async () => true }, "completed"],
  ["a refused change", "saved", { mutation: true, verify: () => false }, "failed SAVE_FAILED"],
  ["a check that fails", "rows", { verify: () => Promise.reject(new Error()) }, "failed INVALID_RESPONSE"],
  ["a check that never answers", "rows", { verify: () => new Promise(() => {}) }, "failed INVALID_RESPONSE"],
  ["a check that can't say", "rows", { verify: () => null }, "unconfirmed UNCONFIRMED"],
])("reports how an operation with %s has ended, and returns its result unchanged", async (_, result, options, end) => {
  const tracked = monitor().track("social", "load", () => result, options);
  await vi.runAllTimersAsync();
  expect(await tracked).toBe(result);
  expect(events()).toEqual(["started", end]);
});

it("reports that an operation is slow and then how it ended, and throws its error on", async () => {
  const thrown = failure("TIMEOUT");
  const run = () => new Promise((_, fail) => setTimeout(() => fail(thrown), 50));
  // An `unresponsiveMs` of 0 is raised to 10, so the slow report comes before the rejection at 50
  // ms. The expectation is attached before the timers run, otherwise the rejection would have no
  // handler when it happens.
  const tracked = expect(monitor().track("roleplay", "send", run, { mutation: true, unresponsiveMs: 0 })).rejects.toBe(
    thrown,
  );
  await vi.runAllTimersAsync();
  await tracked;
  expect(events()).toEqual(["started", "unresponsive UNRESPONSIVE", "failed TIMEOUT"]);
  expect(new Set(batches.flat().map(({ requestId }) => requestId)).size).toBe(1);
});

it("drops a batch if the adapter hangs, goes on with the next, and deletes all events when consent ends", async () => {
  let isFirst = true;
  const health = monitor({
    transport: {
      send(batch) {
        send(batch);
        // The first batch gets a promise that doesn't settle, and later ones are taken at once.
        if (!isFirst) return undefined;
        isFirst = false;
        return new Promise(() => {});
      },
    },
  });
  // The loop ends before the first microtask can flush, so all 30 events are waiting by then: 25
  // go out and 5 stay.
  for (let at = 0; at < 30; at += 1) health.exception();
  // One millisecond short of the limit for sending. Until then `#flushing` holds the second batch
  // back.
  await vi.advanceTimersByTimeAsync(1999);
  expect(batches.map((batch) => batch.length)).toEqual([25]);
  await vi.advanceTimersByTimeAsync(1);
  expect(batches.map((batch) => batch.length)).toEqual([25, 5]);
  health.exception();
  // Runs in the same turn as the exception above, so the queue is emptied before its flush starts
  // and no third batch follows.
  health.configure({ consent: false });
  await vi.runAllTimersAsync();
  expect(batches).toHaveLength(2);
});

it("keeps the newest events, but none that are too old", async () => {
  let now = 0;
  const stuck = { send: () => new Promise(() => {}) };
  const health = monitor({ transport: stuck, capacity: 500, retentionMs: 1000, now: () => now });
  health.exception();
  // Lets the first flush take the exception and hang, so that the events added next stay in the
  // queue.
  await Promise.resolve();
  // Each call adds two events, 600 in all. The capacity of 500 is cut to 200, so the queue keeps
  // the last 200.
  for (let at = 0; at < 300; at += 1) health.sync("roleplay", "persist", () => true, { verify: () => true });
  health.configure({ transport: { send } });
  // The waiting events are now exactly 1000 ms old, and an event has to be younger than the
  // retention time to stay. The next exception clears them out and is sent alone.
  now = 1000;
  health.exception();
  await vi.runAllTimersAsync();
  expect(events()).toEqual(["failed FRONTEND_EXCEPTION"]);
});

it("tracks the named methods of an API, also of a frozen one", async () => {
  class Api {
    /**
     * A private field can be read only through the real object. A method called with a proxy as
     * `this` would throw.
     */
    #rows = ["a"];
    list() {
      return this.#rows;
    }
    count() {
      return this.#rows.length;
    }
  }
  // Makes `list` an own property, which freezing then locks. A Proxy directly over the frozen
  // object would have to return this same function and couldn't put a tracked one in its place.
  const api = Object.assign(new Api(), { list: Api.prototype.list });
  const view = monitor().wrapApi(Object.freeze(api), { list: { feature: "social", operation: "load" } });
  expect(view.list).toBe(view.list);
  expect(await view.list()).toEqual(["a"]);
  // Taken off the view, `count` still has to reach `#rows`, so it must be bound to the API. It
  // isn't among the named methods and adds no events.
  const { count } = view;
  expect(count()).toBe(1);
  expect(Object.keys(view)).toEqual(["list"]);
  await vi.runAllTimersAsync();
  expect(events()).toEqual(["started", "completed"]);
});
