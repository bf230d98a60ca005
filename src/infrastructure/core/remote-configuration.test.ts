/*
 * Checks which documents `validConfig` takes and how `RemoteConfiguration` changes its status as
 * answers arrive, fail or expire. `documentOf` makes a valid document with some fields replaced,
 * and `made` builds an instance around a loader and a memory store and records the statuses passed
 * to `onChange`. The second group starts its fake clock at NOW, so that the documents' expiry
 * times fit it.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from "vitest";
import { memoryStore } from "../../kit/memory-store";
import { validConfig } from "./configuration-document";
import { RemoteConfiguration } from "./remote-configuration";

const NOW = 1_000_000;
const DAY = 86_400_000;
const context = { platform: "web", distribution: "direct", appVersion: "2.0.0" };
/**
 * Has to equal the key that the class builds from the context's platform and distribution.
 */
const KEY = "sor-infrastructure-config-v1:web:direct";
const documentOf = (changes: object = {}) => ({
  schemaVersion: 1,
  revision: 3,
  expiresAt: NOW + 5000,
  target: { platform: "web", distribution: "direct" },
  features: {},
  maintenance: null,
  limits: {},
  updates: {},
  ...changes,
});

describe("a configuration document", () => {
  // Several of these sit right on a limit: an expiry one full day ahead, 500 characters and 10
  // operations.
  it.each([
    { expiresAt: NOW + DAY },
    { features: { messaging: false } },
    { maintenance: { message: "x".repeat(500) } },
    { limits: { maxConcurrentOperations: 10 } },
    { updates: { availableVersion: "2.1.0" } },
  ])("is taken with %o", (changes) => {
    expect(validConfig(documentOf(changes), context, NOW)).toBe(true);
  });

  // The counterparts just past the limits: an expiry at NOW or a millisecond over a day, 501
  // characters and 11 operations. One bad or extra field is enough to reject the document.
  it.each([
    { schemaVersion: 2 },
    { revision: -1 },
    { expiresAt: NOW },
    { expiresAt: NOW + DAY + 1 },
    { target: { platform: "web", distribution: "play" } },
    { target: { platform: "web" } },
    { features: { messaging: "true" } },
    { features: { gossip: true } },
    { features: [] },
    { maintenance: undefined },
    { maintenance: {} },
    { maintenance: { message: "x".repeat(501) } },
    { limits: { maxConcurrentOperations: 2.5 } },
    { limits: { maxConcurrentOperations: 11 } },
    { updates: { minimumVersion: "2 1" } },
    { extra: 1 },
  ])("is rejected as a whole with %o", (changes) => {
    expect(validConfig(documentOf(changes), context, NOW)).toBe(false);
  });
});

describe("the configuration of a page", () => {
  beforeEach(() => void vi.useFakeTimers({ now: NOW }));
  afterEach(() => void vi.useRealTimers());

  const made = (load?: (request: unknown) => unknown, storage = memoryStore()) => {
    const received: string[] = [];
    const onChange = ({ status }: { status: string }) => received.push(status);
    const remote = new RemoteConfiguration({ context, storage, onChange, transport: load ? { load } : null });
    return { remote, received, storage };
  };

  it("accepts only newer documents, keeps the last one for the next page, and drops it when it expires", async () => {
    // Revision 3 is taken, revision 2 is older, and the last answer isn't a document at all.
    const answers = [documentOf({ features: { social: false } }), documentOf({ revision: 2 }), "nonsense"];
    const { remote, received, storage } = made(() => answers.shift());
    expect(remote.flag("social")).toBe(true);
    expect((await remote.refresh()).status).toBe("current");
    expect((await remote.refresh()).status).toBe("rejected");
    expect((await remote.refresh()).status).toBe("rejected");
    // `social` is turned off, `messaging` isn't mentioned and so is on, and `gossip` isn't a known
    // flag.
    expect([remote.flag("social"), remote.flag("messaging"), remote.flag("gossip")]).toEqual([false, true, false]);
    // A second instance on the same storage stands for the next page. It has no loader, so its
    // document can come only from the cache.
    expect(made(undefined, storage).remote.snapshot()).toMatchObject({ status: "cached", value: { revision: 3 } });

    await vi.advanceTimersByTimeAsync(5000);
    expect(remote.snapshot()).toMatchObject({ status: "expired", value: { revision: 0 } });
    // The two rejections are missing here because they leave the document in force and don't call
    // `onChange`.
    expect(received).toEqual(["current", "expired"]);
    expect(storage.read(KEY)).toBeNull();
  });

  it("ignores a document that expired while the app was closed", () => {
    const storage = memoryStore({ [KEY]: JSON.stringify(documentOf({ expiresAt: NOW - 1 })) });
    expect(made(undefined, storage).remote.snapshot().status).toBe("unavailable");
  });

  it("uses only the answer to the latest request, and waits five seconds at most", async () => {
    const waiting: ((answer: unknown) => void)[] = [];
    // Keeps each request open, so that the test can answer them in reverse order. `load` is called
    // before `refresh` first waits, so both entries exist at once.
    const { remote } = made(() => new Promise((done) => waiting.push(done)));
    const [first, second] = [remote.refresh(), remote.refresh()];
    waiting[1]?.(documentOf({ revision: 4, expiresAt: NOW + DAY }));
    await second;
    // Revision 9 is newer than 4, but it answers a request that has been overtaken.
    waiting[0]?.(documentOf({ revision: 9 }));
    expect((await first).value.revision).toBe(4);
    const late = remote.refresh();
    await vi.advanceTimersByTimeAsync(5000);
    // The document lasts a day, so after the five seconds it is still in force. Its status falls
    // from "current" to "cached", since the host didn't confirm it.
    expect(await late).toMatchObject({ status: "cached", value: { revision: 4 } });
  });
});
