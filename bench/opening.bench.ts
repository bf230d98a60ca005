import type { CDPSession, Page } from "@playwright/test";
import { expect, signInOn, test } from "../journeys/fixtures";
import { compressedSite } from "./compressed";

const LINES = {
  "fast 3G": { latency: 563, downloadThroughput: 184_000, uploadThroughput: 84_000 },
  "4G": { latency: 165, downloadThroughput: 1_012_000, uploadThroughput: 168_000 },
};

/** Hides the thousand numbered copies that another benchmark adds to the library. */
test.beforeEach(async ({ backend }) => {
  await backend.sql("update zeduzururizi_creator_content set visibility = 'Private' where title ~ ' [0-9]+$'");
});

const KINDS = ["Document", "Script", "Stylesheet", "Font", "Image"] as const;

const PAGES = [
  "home.html",
  "library.html?kind=all",
  "rps.html",
  "rp-chat-v2/index.html?rp=",
  "personas.html",
  "persona-create.html",
  "create.html",
  "profile.html",
  "settings.html",
  "notifications.html",
  "support.html",
  "auth.html",
];

/**
 * Opens each page for the first time, on a phone that is four times slower than this machine. "rounds" is the longest
 * chain of requests before the page is shown, each of which began after the answer to the last one. Sizes are in
 * kilobytes and times in milliseconds: until the page was shown, how long it was blocked in total, until it last
 * changed, and until its largest part was painted.
 */
test("pages open on a phone", async ({ browser, backend, baseURL, viewport }) => {
  test.setTimeout(900_000);
  const member = await backend.newMember();
  const rp = await backend.newRp(member);
  const rows = [];
  for (const address of PAGES) {
    for (const [line, conditions] of Object.entries(LINES)) {
      const context = await browser.newContext({ baseURL, viewport, deviceScaleFactor: 2, isMobile: true });
      if (address !== "auth.html") await signInOn(context, member);
      await context.addInitScript(watchOpening);
      const page = await context.newPage();
      const devtools = await context.newCDPSession(page);
      const traffic = await watchTraffic(devtools);
      await devtools.send("Network.emulateNetworkConditions", { offline: false, ...conditions });
      await devtools.send("Emulation.setCPUThrottlingRate", { rate: 4 });
      await page.goto(address.replace("?rp=", `?rp=${rp}`));
      const opening = await settledOpening(page);
      rows.push({ page: address.replace(/\?.*/, ""), line, ...traffic(opening.shown), ...opening });
      await context.close();
    }
  }
  console.log(table(rows));
});

/**
 * A first visit at 400 kbit/s with 400 ms for each answer. The aims: "dressed", which means shown with all its styles,
 * within 5 seconds, and the first story within 7. "seen" is when the page first shows anything at all.
 */
test("the first view comes soon on a slow line", async ({ browser, backend, viewport }) => {
  test.setTimeout(300_000);
  const member = await backend.newMember();
  await backend.newRp(member);
  const site = await compressedSite(backend.origin);
  const rows = [];
  for (const page of ["home.html", "library.html", "rps.html", "settings.html"]) {
    const context = await browser.newContext({ baseURL: site.address, viewport, deviceScaleFactor: 2, isMobile: true });
    await signInOn(context, member);
    await context.addInitScript(watchOpening);
    const opened = await context.newPage();
    const devtools = await context.newCDPSession(opened);
    const traffic = await watchTraffic(devtools);
    await devtools.send("Network.emulateNetworkConditions", {
      offline: false,
      latency: 400,
      downloadThroughput: 50_000,
      uploadThroughput: 50_000,
    });
    await opened.goto(page, { timeout: 60_000 });
    const { seen, shown, story, shifted } = await settledOpening(opened);
    rows.push({ page, seen, dressed: shown, story, shifted, ...traffic(shown) });
    await context.close();
  }
  site.close();
  console.log(table(rows));
});

/**
 * Opens a story, which members do most: for the first time on a device, and twice again. The aims on fast 3G: the first
 * turn within 3.3 seconds, and later within 1.0. On later visits the service worker requests the page itself, and its
 * requests aren't slowed down here.
 */
test("a story's first turn comes soon on a phone", async ({ browser, backend, viewport }) => {
  test.setTimeout(300_000);
  const member = await backend.newMember();
  const rp = await backend.newRp(member);
  const site = await compressedSite(backend.origin);
  const rows = [];
  for (const phone of ["one", "two", "three"]) {
    const options = { baseURL: site.address, viewport, deviceScaleFactor: 2, isMobile: true };
    const context = await browser.newContext({ ...options, serviceWorkers: "allow" });
    await signInOn(context, member);
    await context.addInitScript(watchOpening);
    for (const visit of ["first", "second", "third"]) {
      const page = await context.newPage();
      const devtools = await context.newCDPSession(page);
      await devtools.send("Network.emulateNetworkConditions", { offline: false, ...LINES["fast 3G"] });
      await devtools.send("Emulation.setCPUThrottlingRate", { rate: 4 });
      await page.goto(`rp-chat-v2/index.html?rp=${rp}`);
      const { shown, story, shifted } = await settledOpening(page);
      rows.push({ phone, visit, shown, turn: Math.max(shown, story), shifted });
      await page.close();
    }
    await context.close();
  }
  site.close();
  console.log(table(rows));
});

/** Runs in the page, before its own scripts. */
function watchOpening(): void {
  const times = { blocked: 0, shifted: 0, changed: 0, largest: 0, seen: 0, story: 0 };
  Object.assign(window, { openingTimes: times });
  const watch = (type: string, take: (entry: PerformanceEntry) => void) =>
    new PerformanceObserver((list) => list.getEntries().forEach(take)).observe({ type, buffered: true });
  watch("longtask", ({ duration }) => {
    times.blocked += duration - 50;
  });
  watch("layout-shift", (entry) => {
    times.shifted += (entry as PerformanceEntry & { value: number }).value;
  });
  watch("largest-contentful-paint", ({ startTime }) => {
    times.largest = startTime;
  });
  watch("paint", ({ name, startTime }) => {
    if (name === "first-contentful-paint") times.seen = startTime;
  });
  new MutationObserver(() => {
    times.changed = performance.now();
    if (times.story === 0 && document.querySelector(".story-card, .rp-row, .turn-slot"))
      times.story = performance.now();
  }).observe(document, { childList: true, subtree: true, attributes: true, characterData: true });
}

type OpeningTimes = Record<"blocked" | "shifted" | "changed" | "largest" | "seen" | "story", number>;

/** Waits until the page has been shown and hasn't changed for two seconds. */
async function settledOpening(page: Page) {
  const read = () =>
    page.evaluate(() => {
      const { openingTimes } = window as unknown as { openingTimes: OpeningTimes };
      const shown = performance.getEntriesByName("rerozora-ui-ready")[0]?.startTime ?? 0;
      return { shown, ...openingTimes, now: performance.now() };
    });
  await expect
    .poll(
      async () => {
        const { shown, changed, now } = await read();
        return shown > 0 && now - Math.max(shown, changed) > 2000;
      },
      { timeout: 60_000 },
    )
    .toBe(true);
  const { now, ...opening } = await read();
  return opening;
}

async function watchTraffic(devtools: CDPSession) {
  const requests = new Map<string, { kind: string; start: number; end: number; bytes: number }>();
  devtools.on("Network.requestWillBeSent", ({ requestId, type, timestamp, request }) => {
    if (request.url.startsWith("http")) {
      requests.set(requestId, { kind: type ?? "", start: timestamp, end: Number.POSITIVE_INFINITY, bytes: 0 });
    }
  });
  devtools.on("Network.loadingFinished", ({ requestId, timestamp, encodedDataLength }) => {
    const request = requests.get(requestId);
    if (request) Object.assign(request, { end: timestamp, bytes: encodedDataLength });
  });
  await devtools.send("Network.enable");

  return (shown: number) => {
    const all = [...requests.values()];
    const reveal = Math.min(...all.map(({ start }) => start)) + shown / 1000;
    let rounds = 0;
    let answered = 0;
    for (const { start, end } of all.toSorted((one, other) => one.end - other.end)) {
      if (start < answered || end > reveal) continue;
      rounds += 1;
      answered = end;
    }
    const kilobytes = (kind: string) =>
      Math.round(all.reduce((sum, request) => sum + (request.kind === kind ? request.bytes : 0), 0) / 1000);
    const sizes = Object.fromEntries(KINDS.map((kind) => [kind, kilobytes(kind)]));
    return { requests: all.length, rounds, ...sizes };
  };
}

function table(rows: readonly Record<string, string | number>[]): string {
  const names = Object.keys(rows[0] ?? {});
  const cell = (value: string | number | undefined) =>
    typeof value === "number" ? String(value < 10 ? Number(value.toFixed(3)) : Math.round(value)) : (value ?? "");
  const lines = [names, ...rows.map((row) => names.map((name) => cell(row[name])))];
  return lines.map((line) => line.map((text, place) => text.padEnd(place === 0 ? 22 : 11)).join("")).join("\n");
}
