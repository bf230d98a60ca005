/*
 * Tests the reporting with a store in memory and a clock, consent, route and sender that each test
 * can change. Most results are read from the stored list of pending reports. Calling reporting()
 * again on the same store plays the part of a later page in the same tab.
 */
import { beforeEach, expect, it } from "vitest";
import { memoryStore } from "../../kit/memory-store";
import { pause } from "../../kit/wait";
import { screenOf, type TechnicalErrorReport } from "./report";
import { createErrorReporting } from "./reporting";

const PENDING = "rerozora.v2.technical_errors.pending";
let tab: ReturnType<typeof memoryStore>;
let sent: TechnicalErrorReport[];
/**
 * The reporting reads these through functions, so a change also affects an instance that already
 * exists. While `send` is null, there is no sender and reports stay pending.
 */
let place: {
  now: number;
  isAllowed: boolean;
  hash: string;
  send: ((report: TechnicalErrorReport) => Promise<boolean>) | null;
};

beforeEach(() => {
  tab = memoryStore();
  sent = [];
  place = { now: 0, isAllowed: true, hash: "", send: null };
});

const reporting = () =>
  createErrorReporting({
    tab,
    now: () => place.now,
    isAllowed: () => place.isAllowed,
    version: () => "2.0 rc/1",
    platform: () => "web",
    screen: () => screenOf(place.hash),
    sender: async () => place.send,
  });
const pending = () => JSON.parse(tab.read(PENDING) ?? "[]") as TechnicalErrorReport[];
/**
 * push() returns the new length, so this notes the report and answers true.
 */
const storing = async (report: TechnicalErrorReport) => sent.push(report) > 0;

it("reports a failure once a minute for each screen, with words from fixed lists only", async () => {
  const { report } = reporting();
  // Only the first of these is kept: the second repeats it within the minute, and the other two
  // codes aren't in the lists.
  for (const code of ["ScriptError", "ScriptError", "HTTP_404", "It broke: <secret>"])
    await report("js_error", code, "window");
  place.hash = "#/rp/abc";
  // "yes" isn't true, so the report is expected to be not fatal.
  await report("http_failure", "HTTP_503", "core", "yes", 503);
  expect(pending()).toEqual([
    expect.objectContaining({
      error_code: "ScriptError",
      screen_key: "unknown",
      app_version: "2.0_rc_1",
      fatal: false,
    }),
    expect.objectContaining({ error_code: "HTTP_503", screen_key: "rp", http_status: 503, fatal: false }),
  ]);
  expect(pending()[0]?.fingerprint).toMatch(/^[0-9a-f]{64}$/);
  // Exactly a minute after the first report at 0, the same failure on the same screen counts
  // again.
  place.now = 60_000;
  place.hash = "";
  await report("js_error", "ScriptError", "window");
  expect(pending()).toHaveLength(3);
});

it("makes no report without consent, and deletes those that an earlier page kept", async () => {
  await reporting().report("js_error", "ScriptError", "window");
  expect(pending()).toHaveLength(1);
  place.isAllowed = false;
  const { report, restore } = reporting();
  restore();
  await report("js_error", "ScriptError", "window");
  expect(tab.read(PENDING)).toBeNull();
});

it("restores the valid ones of the last eight reports, and only their known fields", async () => {
  await reporting().report("js_error", "ScriptError", "window");
  const [whole] = pending();
  // Adding 10 keeps the ending at two digits, so that every id has the 36 characters that
  // readReport() requires.
  const id = (at: number) => `00000000-0000-4000-8000-0000000000${10 + at}`;
  const stored = Array.from({ length: 12 }, (_, at) => ({ ...whole, client_event_id: id(at), message: "secret" }));
  stored.push({ ...whole, error_code: "secret" } as (typeof stored)[number]);
  tab.write(PENDING, JSON.stringify(stored));
  reporting().restore();
  // Of the 13 stored reports, the last eight are numbers 5 to 11 and the one with the invalid
  // code. That one is dropped after the cut, so number 4 doesn't take its place.
  expect(pending().map((each) => each.client_event_id)).toEqual([5, 6, 7, 8, 9, 10, 11].map(id));
  expect(tab.read(PENDING)).not.toContain("secret");
});

it("keeps reports until the server has stored them, and deletes them when the member signs out", async () => {
  const { report, flush, clear } = reporting();
  place.send = async () => false;
  await report("js_error", "ScriptError", "window");
  await report("launch_failure", "LaunchFailure", "android_host");
  // Gives work that is still running after the two reports a chance to finish before the list is
  // read.
  await pause(0);
  expect(pending()).toHaveLength(2);

  // Signs the member out while the first report is being sent. The second one must then not be
  // sent, and the flush must not write the list back.
  place.send = async (each) => {
    await storing(each);
    clear();
    return true;
  };
  await flush();
  expect([sent.length, tab.read(PENDING)]).toEqual([1, null]);

  // Not awaited yet, so that clear() comes while the report is still being made. It must not be
  // stored afterwards.
  const begun = report("js_error", "ScriptError", "window");
  clear();
  await begun;
  expect(tab.read(PENDING)).toBeNull();
});
