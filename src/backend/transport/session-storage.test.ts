/*
 * Checks with in-memory stores where `createSessionStorage` puts a session: a new one follows the
 * member's choice and the room on the device, a renewed one its older copy.
 */
import { expect, it } from "vitest";
import { memoryStore } from "../../kit/memory-store";
import { createSessionStorage, REMEMBER_KEY, SESSION_KEY } from "./session-storage";

it.each([
  ["on the device", {}, 1000, [true, false]],
  ["in the tab, if the member doesn't want to stay signed in", { [REMEMBER_KEY]: "false" }, 1000, [false, true]],
  ["in the tab, when the device has become full", {}, 25, [false, true]],
])("the newest session is stored in one place only: %s", async (_, choice, limit, places) => {
  const device = memoryStore({ ...choice, [SESSION_KEY]: "older" }, limit);
  const tab = memoryStore();
  const sessions = createSessionStorage(device, tab);
  await sessions.begin(async () => sessions.setItem(SESSION_KEY, "a newer session"));
  // `getItem` reads the device first, so the older copy left there would hide a new session in the
  // tab.
  expect(sessions.getItem(SESSION_KEY)).toBe("a newer session");
  expect([device, tab].map((store) => store.read(SESSION_KEY) !== null)).toEqual(places);
});

it("a renewed session stays where its member chose to keep it, whatever was chosen for later ones", () => {
  for (const remember of ["true", "false"]) {
    const [device, tab] = [memoryStore({ [REMEMBER_KEY]: remember }), memoryStore()];
    // The older session lies where the choice wouldn't put it: with "true", in the tab. Following
    // the choice would fail.
    const [place, other] = remember === "true" ? [tab, device] : [device, tab];
    place.write(SESSION_KEY, "older");
    createSessionStorage(device, tab).setItem(SESSION_KEY, "renewed");
    expect([place.read(SESSION_KEY), other.read(SESSION_KEY)]).toEqual(["renewed", null]);
  }
});
